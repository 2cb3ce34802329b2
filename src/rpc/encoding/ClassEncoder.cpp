/*
 * Writes class instances and exceptions in the form that the decoders read. An instance gets a
 * number at its first reference, found again by its address, so that later references write just
 * the number and cycles come to an end. A slice's size is known only at its end, so startSlice
 * leaves room for it and endSlice fills it in; the two must be called in pairs. Numbers of
 * instances and type ids must be given in the same order as the decoder counts them.
 */
#include "rpc/encoding/ClassEncoder.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/SliceFlags.h"
#include "rpc/encoding/SlicedObject.h"

namespace RpcInternal {

// Probes from the hashed place to the object's entry or the first free one. The mask needs a table
// size that is a power of two, and the search ends because FindOrAdd keeps at least half of the
// entries free.
InstanceIds::Entry& InstanceIds::Place(const Rpc::Object* object) {
  const std::size_t mask = entries_.size() - 1;
  // The instances of one page of memory get places near each other, since they mostly come one after the other.
  const auto address = reinterpret_cast<std::uintptr_t>(object);
  // Objects at 0x1000 and 0x1040 share a page and start two entries apart, unless the mask wraps
  // one of them round.
  std::size_t at = (((address >> 12) * 0x9E3779B97F4A7C15u >> 32) + (address >> 5 & 127)) & mask;
  while (entries_[at].object && entries_[at].object != object) at = (at + 1) & mask;
  return entries_[at];
}

// The caller offers the number after its last one, and knows by a result above its last that the
// instance is new.
std::int32_t InstanceIds::FindOrAdd(const Rpc::Object* object, std::int32_t next) {
  Entry* entry = &Place(object);
  if (entry->object) return entry->id;
  // A table of 16 would become one of 64 at the ninth instance. The old entries are gone then, so
  // the new one has to be looked up again.
  if (2 * ++count_ > entries_.size()) {
    for (const Entry& old : std::exchange(entries_, std::vector<Entry>(4 * entries_.size()))) {
      if (old.object) Place(old.object) = old;
    }
    entry = &Place(object);
  }
  *entry = {object, next};
  return next;
}

std::optional<std::int32_t> ClassEncoder::RegisterTypeId(std::string_view typeId) {
  // The first id gets 1, matching the index that ReadTypeId expects. A new one returns nothing,
  // which tells the caller to write it as text.
  const auto [entry, isNew] = typeIds_.emplace(typeId, static_cast<std::int32_t>(typeIds_.size()) + 1);
  if (isNew) return {};
  return entry->second;
}

void ClassEncoder::WriteExceptionSlice(const Rpc::UserException& exception) {
  startSlice(fmt::format("::{}", exception.rpc_name()), -1, true);
  stream_.WriteMembers(exception.Description(), dynamic_cast<const void*>(&exception));
  endSlice();
}

namespace {

// Encoding 1.1: an instance stands where it is first referred to, or, in the sliced format, behind the slice that
// refers to it.
class Encoder11 : public ClassEncoder {
 public:
  Encoder11(BasicStream& stream, bool sliced) : ClassEncoder(stream), sliced_(sliced) {}

  void writeObject(const Rpc::Object* object) override {
    if (!object) return stream_.writeSize(0);
    if (!sliced_ || !current_) return WriteInstance(object);
    auto& table = current_->indirectionTable;
    // References to A, B and A again write 1, 2 and 1.
    const auto at = std::ranges::find(table, object) - table.begin();
    if (at == std::ssize(table)) table.push_back(object);
    stream_.writeSize(static_cast<std::int32_t>(at) + 1);
  }

  void writeUserException(const Rpc::UserException& exception) override {
    Level level(*this, false);
    WriteExceptionSlice(exception);
  }

  void startSlice(std::string_view typeId, std::int32_t compactId, bool last) override {
    Level& level = *current_;
    level.flagsPosition = stream_.pos();
    level.flags = static_cast<std::uint8_t>((sliced_ ? Slice::HasSize : 0) | (last ? Slice::IsLast : 0));
    // Holds the place of the flags, which gain bits until endSlice writes them.
    stream_.writeByte(0);
    if (!level.isObject) {
      stream_.writeTypeId(typeId);
    } else if (sliced_ || level.isFirst) {
      WriteType(level, typeId, compactId);
    }
    if (sliced_) stream_.writeInt(0);
    level.start = stream_.pos();
    level.isFirst = false;
  }

  void endSlice() override {
    Level& level = *current_;
    // The end mark counts in the size, but the table doesn't: 10 bytes of members give 14, or 15
    // with the mark. A reader that skips a slice by its size thus stands at the table.
    if (level.flags & Slice::HasOptionals) stream_.writeByte(255);
    if (sliced_) stream_.rewriteInt(stream_.pos() - level.start + 4, level.start - 4);
    if (!level.indirectionTable.empty()) {
      level.flags |= Slice::HasIndirection;
      const auto table = std::exchange(level.indirectionTable, {});
      stream_.writeSize(static_cast<std::int32_t>(table.size()));
      for (const Rpc::Object* object : table) WriteInstance(object);
    }
    stream_.rewriteByte(level.flags, level.flagsPosition);
  }

  void writeSlices(std::span<const Rpc::SliceInfo> slices) override {
    if (!sliced_)
      throw Rpc::MarshalException("An instance of an unknown class can only be written in the sliced format.");
    for (const Rpc::SliceInfo& slice : slices) {
      startSlice(slice.typeId, slice.compactId, slice.isLastSlice);
      stream_.writeBlob(slice.bytes);
      // Set after startSlice, which resets the flags. It makes endSlice add the end mark that
      // SkipSlice left off.
      if (slice.hasOptionalMembers) current_->flags |= Slice::HasOptionals;
      // The kept bytes hold positions in this table, so its entries keep their order and
      // duplicates, which writeObject would merge.
      for (const auto& reference : slice.objects) current_->indirectionTable.push_back(reference.object);
      endSlice();
    }
  }

 private:
  // What is being written; instances stand within each other.
  struct Level {
    Level(Encoder11& encoder, bool isObject)
        : encoder(encoder), outer(std::exchange(encoder.current_, this)), isObject(isObject) {}
    ~Level() { encoder.current_ = outer; }

    Encoder11& encoder;
    Level* outer;
    bool isObject;
    bool isFirst = true;
    std::uint8_t flags = 0;
    std::int32_t flagsPosition = 0;
    std::int32_t start = 0;  // behind the slice's size
    std::vector<const Rpc::Object*> indirectionTable;
  };

  void WriteType(Level& level, std::string_view typeId, std::int32_t compactId) {
    // An id is registered only where its text or index is written, because the decoder numbers
    // just those it read as text.
    if (compactId >= 0) {
      level.flags |= Slice::CompactId;
      stream_.writeSize(compactId);
    } else if (const auto index = RegisterTypeId(typeId)) {
      level.flags |= Slice::TypeIndex;
      stream_.writeSize(*index);
    } else {
      level.flags |= Slice::TypeText;
      stream_.writeTypeId(typeId);
    }
  }

  void WriteInstance(const Rpc::Object* object) {
    if (!object) return stream_.writeSize(0);  // of a kept slice
    // When A and B refer to each other in the compact format, this writes 1 and A's members,
    // within them 1 and B's, and within those 2, the number of A.
    const std::int32_t id = ids_.FindOrAdd(object, lastId_ + 1);
    if (id <= lastId_) return stream_.writeSize(id);
    ++lastId_;
    stream_.writeSize(1);
    const Rpc::ObjectClass& own = object->Class();
    // Needs no Level, as no slice is started and references in this format are written in place.
    if (!sliced_ && own.compactId >= 0) {  // the usual form, of a single slice
      stream_.writeByte(Slice::CompactId | Slice::IsLast);
      stream_.writeSize(own.compactId);
      return stream_.WriteMembers(own.type, object);
    }
    Level level(*this, true);
    object->writeImpl(stream_);
  }

  const bool sliced_;
  Level* current_ = nullptr;
  std::int32_t lastId_ = 1;
};

// Encoding 1.0: references are written first, and the instances follow as a list of their own.
class Encoder10 : public ClassEncoder {
 public:
  explicit Encoder10(BasicStream& stream) : ClassEncoder(stream) {}

  void writeObject(const Rpc::Object* object) override {
    if (!object) return stream_.writeInt(0);
    const std::int32_t id = ids_.FindOrAdd(object, lastId_ + 1);
    if (id > lastId_) {
      lastId_ = id;
      pending_.push_back({object, id});
    }
    stream_.writeInt(-id);
  }

  void writeUserException(const Rpc::UserException& exception) override {
    stream_.writeBool(false);  // none has instances as members
    isObject_ = false;
    WriteExceptionSlice(exception);
  }

  void startSlice(std::string_view typeId, std::int32_t, bool) override {
    const auto index = isObject_ ? RegisterTypeId(typeId) : std::nullopt;
    if (isObject_) stream_.writeBool(index.has_value());
    if (index) {
      stream_.writeSize(*index);
    } else {
      stream_.writeTypeId(typeId);
    }
    stream_.writeInt(0);
    start_ = stream_.pos();
  }

  void endSlice() override { stream_.rewriteInt(stream_.pos() - start_ + 4, start_ - 4); }

  void writePendingObjects() override {
    isObject_ = true;
    while (!pending_.empty()) {
      // Members can queue more instances, which form the next group. If only A is queued and it
      // refers to B, A and B are written as groups of one, followed by the closing 0.
      const auto group = std::exchange(pending_, {});
      stream_.writeSize(static_cast<std::int32_t>(group.size()));
      for (const auto& [object, id] : group) {
        stream_.writeInt(id);
        object->writeImpl(stream_);
        startSlice("::Rpc::Object", -1, true);  // every instance ends with this empty one
        stream_.writeSize(0);
        endSlice();
      }
    }
    stream_.writeSize(0);
  }

  void writeSlices(std::span<const Rpc::SliceInfo>) override {}  // this encoding can't hold them

 private:
  // Plain pointers, so the instances must live until writePendingObjects has written them.
  std::vector<std::pair<const Rpc::Object*, std::int32_t>> pending_;
  std::int32_t lastId_ = 0;
  std::int32_t start_ = 0;
  bool isObject_ = true;
};

}  // namespace

std::unique_ptr<ClassEncoder> ClassEncoder::Make(BasicStream& stream, Rpc::EncodingVersion encoding,
                                                 Rpc::FormatType format) {
  if (encoding == Rpc::Util::Encoding_1_0) return std::make_unique<Encoder10>(stream);
  return std::make_unique<Encoder11>(stream, format == Rpc::FormatType::SlicedFormat);
}

}  // namespace RpcInternal

namespace Rpc {

// KeepReference recognizes instances of unknown classes by the address of this object.
constinit const ObjectClass UnknownSlicedObject::classInfo{
    "::Rpc::Object", -1, TypeFor<std::shared_ptr<Object>>::type,
    []() -> std::shared_ptr<Object> { return std::make_shared<UnknownSlicedObject>(""); }};

void UnknownSlicedObject::writeImpl(RpcInternal::BasicStream& stream) const { stream.writeSlices(slices); }

}  // namespace Rpc
