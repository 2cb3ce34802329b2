/*
 * Reads class instances and exceptions from a stream, in one of two encodings. Slices are skipped
 * until one names a class that this program has; Unmarshal then stores the new object under its
 * number before it reads the members, so that cycles resolve. A reference to a number without an
 * instance waits until that instance has been read. Choosing the class takes the slice's header,
 * so a flag tells the next startSlice not to read it again. In encoding 1.1, an instance without
 * any known class keeps its slices, from which it can be written again.
 */
#include "rpc/encoding/ClassDecoder.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/SliceFlags.h"
#include "rpc/encoding/SlicedObject.h"

namespace RpcInternal {

using Rpc::MarshalException;
using Rpc::UnmarshalOutOfBoundsException;

void Place::Set(const std::shared_ptr<Rpc::Object>& object) const {
  if (reference) static_cast<const Rpc::ReferenceType*>(reference->instance)->set(target, object);
}

const Rpc::ObjectClass* Place::Expected() const {
  return reference ? static_cast<const Rpc::ReferenceType*>(reference->instance)->expected() : nullptr;
}

std::string ClassDecoder::ReadTypeId(bool isIndex) {
  if (!isIndex) {
    std::string typeId = stream_.readTypeId();
    // Each slice that names it keeps a copy: with a long one, a small message would fill the memory.
    if (typeId.size() > 1000) throw MarshalException("A type id is too long.");
    return typeIds_.emplace_back(std::move(typeId));
  }
  // Numbers start at 1, in the order in which the ids came: after two of them, 2 gives the second
  // and 3 is refused.
  const std::int32_t index = stream_.readSize();
  if (index < 1 || index > std::ssize(typeIds_)) {
    throw UnmarshalOutOfBoundsException("The message refers to a type id that it didn't give.");
  }
  return typeIds_[static_cast<std::size_t>(index) - 1];
}

void ClassDecoder::Patch(std::int32_t id, Place place) {
  const auto at = static_cast<std::size_t>(id);
  if (at < instances_.size() && instances_[at]) return place.Set(instances_[at]);
  waiting_[id].push_back(place);
}

const std::shared_ptr<Rpc::Object>& ClassDecoder::Unmarshal(std::int32_t id, std::shared_ptr<Rpc::Object>&& object) {
  const auto at = static_cast<std::size_t>(id);
  // Bounds the resize below, which a single large number could otherwise drive to a huge size.
  if (id > stream_.size()) throw MarshalException("invalid object id");  // an instance takes more than a byte
  if (at >= instances_.size()) instances_.resize(at + 1);
  if (instances_[at]) throw MarshalException("An instance came twice.");
  const auto& instance = instances_[at];
  instances_[at] = std::move(object);  // before it is read, for members that lead back to it
  ReadSlices(*instance);
  if (waiting_.empty()) return instance;
  if (const auto places = waiting_.extract(id)) {
    for (const Place& place : places.mapped()) place.Set(instance);
  }
  return instance;
}

void ClassDecoder::CheckAllPatched() const {
  if (!waiting_.empty()) throw MarshalException("index for class received, but no instance");
}

void ClassDecoder::CheckTypeId(const std::string& typeId, bool isObject) {
  if (typeId.starts_with("::")) return;
  const MarshalException reason(fmt::format("expected type id but received `{}'", typeId));
  if (!isObject) throw reason;
  throw Rpc::NoObjectFactoryException("", typeId, std::make_exception_ptr(reason));
}

// The caller must have read the header and set its flag, or startSlice would take the exception's
// members for another header.
std::unique_ptr<Rpc::UserException> ClassDecoder::ReadIfKnown(const std::string& typeId) {
  const auto classes = Rpc::UserExceptionClasses();
  const auto found = std::ranges::find(classes, typeId, &Rpc::UserExceptionClass::typeId);
  if (found == classes.end()) return nullptr;
  auto exception = found->create();
  startSlice();
  stream_.ReadMembers(exception->Description(), dynamic_cast<void*>(exception.get()));
  endSlice();
  return exception;
}

namespace {

// Leads from a kept slice to an instance.
void KeepReference(void* reference, const std::shared_ptr<Rpc::Object>& object) {
  auto& kept = *static_cast<Rpc::SliceReference*>(reference);
  kept.object = object.get();
  // A pointer to an unknown instance owns the whole deque that holds all of them. Stored in a
  // slice inside that deque, it would keep the deque alive for ever, so such a reference stays a
  // plain pointer.
  if (&object->Class() != &Rpc::UnknownSlicedObject::classInfo) kept.known = object;
}
constexpr Rpc::ReferenceType keptAccess{{}, nullptr, KeepReference};
constexpr Type keptReference{
    .name = "reference", .kind = Kind::Instance, .size = sizeof(Rpc::SliceReference), .instance = &keptAccess};

std::string WithoutScope(const std::string& typeId) { return typeId.starts_with("::") ? typeId.substr(2) : typeId; }

class Decoder11 : public ClassDecoder {
 public:
  explicit Decoder11(BasicStream& stream) : ClassDecoder(stream) {}

  // In a slice with an indirection table, the number is a place in that table, which stands behind
  // the slice, so the reference waits for endSlice. Elsewhere ReadInstance takes it: 1 for an
  // instance that follows at once, a higher one for an instance by its number.
  void readObject(Place place) override {
    const std::int32_t index = stream_.readSize();
    if (index == 0) return place.Set(nullptr);
    if (current_ && current_->flags & Slice::HasIndirection) {
      if (place.reference) current_->indirect.push_back({index - 1, place});
      return;
    }
    ReadInstance(index, place);
  }

  // Tries the slices from the most derived one on: with ::D unknown and ::B known, D is skipped
  // and B is raised. When the last slice is unknown too, the error names D.
  void throwException() override {
    Level level(*this, false);
    ReadHeader();
    const std::string mostDerived = level.typeId;
    while (true) {
      level.isHeaderRead = true;
      if (const auto exception = ReadIfKnown(level.typeId)) exception->Raise();
      level.isHeaderRead = false;
      SkipSlice();
      if (level.flags & Slice::IsLast) throw Rpc::UnknownUserException(WithoutScope(mostDerived));
      ReadHeader();
    }
  }

  void startSlice() override {
    // MakeObject or throwException has read the header of the first slice to be decoded; the
    // slices after it get theirs read here.
    if (!std::exchange(current_->isHeaderRead, false)) ReadHeader();
  }

  void endSlice() override {
    Level& level = *current_;
    if (level.flags & Slice::HasOptionals) stream_.skipOpts();
    if (!(level.flags & Slice::HasIndirection)) return;
    const std::vector<std::int32_t> table = ReadIndirectionTable();
    const auto indirect = std::exchange(level.indirect, {});
    // The reference may have been in an optional member that was skipped, so a slice with optional
    // members may leave its table unused.
    if (indirect.empty() && !(level.flags & Slice::HasOptionals)) {
      throw MarshalException("no references to indirection table");
    }
    for (const auto& [index, place] : indirect) {
      if (index >= std::ssize(table)) throw MarshalException("indirection out of range");
      // A member that held 2 was queued with index 1; if the second number in the table is 5, it
      // gets instance 5.
      Patch(table[static_cast<std::size_t>(index)], place);
    }
  }

  void readPendingObjects() override { CheckAllPatched(); }

 protected:
  void ReadSlices(Rpc::Object& object) override {
    // Exactly these flags mean that there is no size, no optional member and no table, so the
    // members are read without startSlice and endSlice.
    if (current_->flags != (Slice::CompactId | Slice::IsLast)) return object.readImpl(stream_);
    stream_.ReadMembers(object.Class().type, &object);  // the usual form, of a single slice
  }

 private:
  struct Indirect {
    std::int32_t index;
    Place place;
  };
  struct Skipped {
    Rpc::SliceInfo slice;
    std::vector<std::int32_t> table;
  };

  // What is being read; instances stand within each other.
  struct Level {
    Level(Decoder11& decoder, bool isObject)
        : decoder(decoder), outer(std::exchange(decoder.current_, this)), isObject(isObject) {
      // Each level takes room on the stack, and a message could nest a million.
      if (++decoder.depth_ > 100) ThrowTooDeep(*this);
    }
    ~Level() { Leave(); }
    void Leave() {
      --decoder.depth_;
      decoder.current_ = outer;
    }
    // No destructor runs for an object whose constructor throws, so the level is taken off by
    // hand; otherwise current_ would go on pointing to it.
    [[noreturn]] static void ThrowTooDeep(Level& level) {
      level.Leave();
      throw MarshalException("The message nests its instances too deeply.");
    }

    Decoder11& decoder;
    Level* outer;
    bool isObject;
    bool isHeaderRead = false;
    std::uint8_t flags = 0;
    std::int32_t size = 0;
    std::int32_t compactId = -1;
    std::string typeId;
    std::vector<Indirect> indirect;
    std::vector<Skipped> skipped;
  };

  void ReadHeader() {
    Level& level = *current_;
    level.flags = stream_.readByte();
    level.compactId = -1;
    level.typeId.clear();
    const int type = level.flags & Slice::TypeMask;
    if (!level.isObject) {
      level.typeId = stream_.readTypeId();
    } else if (type == Slice::CompactId) {
      level.compactId = stream_.readSize();
    } else if (type != 0) {
      level.typeId = ReadTypeId(type == Slice::TypeIndex);
    }
    level.size = 0;
    if (!(level.flags & Slice::HasSize)) return;
    level.size = stream_.readInt();
    const bool hasEndMark = level.flags & Slice::HasOptionals;
    // The size counts its own 4 bytes and, with optional members, their end mark. SkipSlice
    // subtracts both and relies on this check to stay at 0 or above.
    if (level.size < 4 + hasEndMark) throw UnmarshalOutOfBoundsException("A slice is smaller than its size.");
  }

  // The instance's number. 1 stands for one that follows here.
  std::int32_t ReadInstance(std::int32_t index, Place place) {
    if (index > 1) {
      if (place.reference) Patch(index, place);
      return index;
    }
    if (index != 1) throw MarshalException("invalid object id");
    // Taken before the members are read, as the encoder does it, so an instance has a lower number
    // than those that first appear within it. The first one gets 2, since 1 says that an instance
    // follows.
    const std::int32_t id = ++lastId_;
    const std::shared_ptr<Rpc::Object>* object;
    {
      Level level(*this, true);
      ReadHeader();
      auto created = MakeObject(level, place);
      level.isHeaderRead = true;
      object = &Unmarshal(id, std::move(created));
    }
    // The table of a skipped slice can refer to an instance whose object isn't made yet. So only
    // after the outermost instance is it certain that a waiting reference leads nowhere.
    if (!current_) CheckAllPatched();
    place.Set(*object);
    return id;
  }

  // Of the first class that this program has.
  std::shared_ptr<Rpc::Object> MakeObject(Level& level, const Place& place) {
    std::string mostDerived;
    // With ::C and ::B unknown and ::A known, an A is created, and the bytes of C and B go away
    // with the level. They are kept only when the last slice is unknown too.
    while (true) {
      if (const Rpc::ObjectClass* found = FindClass(level, place)) return found->create();
      if (level.skipped.empty()) mostDerived = level.typeId;
      SkipSlice();
      if (level.flags & Slice::IsLast) return KeepSlices(level, std::move(mostDerived));
      ReadHeader();
    }
  }

  const Rpc::ObjectClass* FindClass(const Level& level, const Place& place) {
    StreamContext& context = stream_.context();
    if (level.compactId < 0) return context.classes.Find(level.typeId);
    const Rpc::ObjectClass* const expected = place.Expected();  // mostly it is this one
    if (expected && expected->compactId == level.compactId) return expected;
    const Rpc::ObjectClass* const found = context.classes.Find(level.compactId);
    if (!found) context.UnknownCompactId(level.compactId);
    return found;
  }

  void SkipSlice() {
    Level& level = *current_;
    if (level.compactId < 0) CheckTypeId(level.typeId, level.isObject);
    stream_.context().Sliced(level.isObject ? "object" : "exception", level.typeId);
    // Without a size, there is no telling where an unknown slice ends.
    if (!(level.flags & Slice::HasSize)) {
      if (!level.isObject) throw Rpc::UnknownUserException(WithoutScope(level.typeId));
      throw Rpc::NoObjectFactoryException(
          "no object factory found and compact format prevents slicing (the sender should use the sliced format "
          "instead)",
          level.typeId);
    }
    // The end mark is the last byte that the size counts. It is left off because the encoder's
    // endSlice adds it again when the slice is written.
    ByteSpan bytes = stream_.readBlob(level.size - 4);
    const bool hasOptionals = level.flags & Slice::HasOptionals;
    if (hasOptionals) bytes = bytes.first(bytes.size() - 1);
    std::vector<std::int32_t> table;
    if (level.flags & Slice::HasIndirection) table = ReadIndirectionTable();
    level.skipped.push_back({{level.typeId,
                              level.compactId,
                              {bytes.begin(), bytes.end()},
                              {},
                              hasOptionals,
                              (level.flags & Slice::IsLast) != 0},
                             std::move(table)});
  }

  std::vector<std::int32_t> ReadIndirectionTable() {
    std::vector<std::int32_t> table(static_cast<std::size_t>(stream_.readAndCheckSeqSize(1)));
    if (table.empty()) throw MarshalException("empty indirection table");
    for (std::int32_t& id : table) id = ReadInstance(stream_.readSize(), {});
    return table;
  }

  std::shared_ptr<Rpc::Object> KeepSlices(Level& level, std::string mostDerived) {
    if (!kept_) kept_ = std::make_shared<std::deque<Rpc::UnknownSlicedObject>>();
    Rpc::UnknownSlicedObject& object = kept_->emplace_back(std::move(mostDerived));
    for (Skipped& skipped : level.skipped) object.slices.push_back(std::move(skipped.slice));
    // Runs after all slices are in place: a reference that has to wait holds the address of its
    // element in objects, so neither slices nor objects may be resized once it is handed to Patch.
    for (std::size_t i = 0; i < object.slices.size(); ++i) {
      auto& objects = object.slices[i].objects;
      const auto& table = level.skipped[i].table;
      objects.resize(table.size());
      for (std::size_t j = 0; j < table.size(); ++j) {
        Patch(table[j], {&keptReference, &objects[j]});
      }
    }
    // Shares ownership of the whole deque, so the unknown instances live and end together and can
    // refer to each other by plain pointers. Being a deque, it leaves them in place when another
    // is added.
    return {kept_, &object};
  }

  Level* current_ = nullptr;
  int depth_ = 0;
  std::int32_t lastId_ = 1;
  std::shared_ptr<std::deque<Rpc::UnknownSlicedObject>> kept_;  // none until there is one
};

class Decoder10 : public ClassDecoder {
 public:
  explicit Decoder10(BasicStream& stream) : ClassDecoder(stream) {}

  void readObject(Place place) override {
    const std::int32_t id = stream_.readInt();
    // The lowest number has no positive counterpart, so negating it below would overflow.
    if (id > 0 || id == std::numeric_limits<std::int32_t>::min()) throw MarshalException("invalid object id");
    if (id == 0) return place.Set(nullptr);
    // A reference of -3 means instance 3, which readPendingObjects may not have reached yet.
    Patch(-id, place);
  }

  void readPendingObjects() override {
    isObject_ = true;
    // Members can name instances of a later group, so groups follow each other until a count of 0.
    while (const std::int32_t count = stream_.readSize()) {
      for (std::int32_t i = 0; i < count; ++i) ReadInstance();
    }
    CheckAllPatched();
  }

  void throwException() override {
    const bool hasInstances = stream_.readBool();  // only in members that this program doesn't know
    isObject_ = false;
    isHeaderRead_ = false;
    startSlice();
    const std::string mostDerived = typeId_;
    while (true) {
      isHeaderRead_ = true;
      if (const auto exception = ReadIfKnown(typeId_)) {
        if (hasInstances) readPendingObjects();
        exception->Raise();
      }
      isHeaderRead_ = false;
      SkipSlice();
      // No flag marks the last slice in this encoding, so the end shows as a failed read of the
      // next header. The error names the first type id, which typeId_ no longer holds.
      try {
        startSlice();
      } catch (const UnmarshalOutOfBoundsException&) {  // that is how an unknown exception ends
        throw UnmarshalOutOfBoundsException(fmt::format("unknown exception type `{}'", mostDerived));
      }
    }
  }

  void startSlice() override {
    if (std::exchange(isHeaderRead_, false)) return;
    typeId_ = isObject_ ? ReadTypeId(stream_.readBool()) : stream_.readTypeId();
    sliceSize_ = stream_.readInt();
    if (sliceSize_ < 4) throw UnmarshalOutOfBoundsException("A slice is smaller than its size.");
  }

  void endSlice() override {}

 private:
  void ReadInstance() {
    const std::int32_t id = stream_.readInt();
    if (id <= 0) throw MarshalException("invalid object id");
    startSlice();
    const std::string mostDerived = typeId_;
    const Rpc::ObjectClass* found;
    // A slice of ::Rpc::Object closes the instance, so getting there means that no class was found
    // for it.
    while (!(found = stream_.context().classes.Find(typeId_))) {
      if (typeId_ == "::Rpc::Object") throw Rpc::NoObjectFactoryException("", mostDerived);
      SkipSlice();
      startSlice();
    }
    isHeaderRead_ = true;
    Unmarshal(id, found->create());
    startSlice();
    if (stream_.readSize() != 0) throw MarshalException("invalid Object slice");
  }

  void SkipSlice() {
    CheckTypeId(typeId_, isObject_);
    stream_.context().Sliced(isObject_ ? "object" : "exception", typeId_);
    // startSlice refused sizes below 4, so the count isn't negative. Unlike in encoding 1.1, the
    // bytes aren't kept.
    stream_.skip(sliceSize_ - 4);
  }

  bool isObject_ = true;
  bool isHeaderRead_ = false;
  std::int32_t sliceSize_ = 0;
  std::string typeId_;
};

}  // namespace

std::unique_ptr<ClassDecoder> ClassDecoder::Make(BasicStream& stream, Rpc::EncodingVersion encoding) {
  // Any encoding other than 1.0 gets the decoder for 1.1.
  if (encoding == Rpc::Util::Encoding_1_0) return std::make_unique<Decoder10>(stream);
  return std::make_unique<Decoder11>(stream);
}

}  // namespace RpcInternal
