/*
 * Picks what rivals say in the chat and what they answer to a whisper. A line's language follows
 * from the speaker's uid, an answer's from the letters of the question; the topic is the first
 * whose words occur in it. Chance then chooses among the texts that fit.
 */
#include "server/ChatRivals.h"

#include <array>
#include <span>

namespace {

// Most rivals speak English, some Korean or Chinese; an answer is in the language of the question.
enum Language : std::size_t { kEnglish, kKorean, kChinese };
using Lines = std::span<const char* const>;

constexpr const char* english[] = {"Anybody for the lamp thief? 🔥",
                                   "The fog is thick tonight.",
                                   "Who knows where timber comes from?",
                                   "That last boss hit hard! 😭",
                                   "Hello, harbour ⚓",
                                   "My archer finally made it to silver!",
                                   "Don't stand in the red circle. Ask me how I know.",
                                   "Has anyone seen the gull that stole my biscuit?",
                                   "Looking for a quick shield for the monster den. We go slowly, and nobody shouts.",
                                   "Mine floor 9, done! 🎉",
                                   "Is the smith always this grumpy?",
                                   "Good night, everybody. The lighthouse stays on."};
constexpr const char* korean[] = {"안녕하세요! 오늘도 파도가 높네요 🌊", "등불 도둑 같이 잡으실 분?",
                                  "광산 9층 드디어 깼어요! 🎉", "대장장이 아저씨는 왜 항상 화가 나 있을까요?",
                                  "몬스터 소굴 가실 분 구해요. 천천히 가니까 처음이신 분도 괜찮습니다 😊"};
constexpr const char* chinese[] = {"大家好！今天港口真热闹 😄", "有人一起打灯笼怪吗？", "矿洞第九层终于过了！🎉",
                                   "谁知道木材在哪里掉落？", "怪物巢穴缺一个人，慢慢打，新手也欢迎 👍"};
// The order has to be that of Language, whose values are the indexes here and in a topic's
// answers.
constexpr std::array<Lines, 3> said = {english, korean, chinese};

// What whispers are answered, by what they are.
struct Topic {
  std::array<const char*, 4> words;  // that tell it, in lower case; none is everything else
  std::array<std::array<const char*, 2>, 3> answers;
};
// The first match wins, so "Hello?" counts as a greeting and not as a question. The topic without
// words matches everything and has to stay last: the search result is used without a check for the
// end.
constexpr Topic topics[] = {
    {{"hello", "good ", "안녕", "你好"},
     {{{"Hello! How is the harbour today?", "Hey there 😄"},
       {"안녕하세요! 반가워요 😊", "안녕하세요, 오늘 어떠세요?"},
       {"你好！很高兴认识你 😊", "嗨！今天过得怎么样？"}}}},
    {{"thank", "thx", "고마", "谢"},
     {{{"Any time!", "Don't mention it ⚓"}, {"별말씀을요!", "언제든지요 😊"}, {"不客气！", "随时找我 👍"}}}},
    {{"?", "？", "help", "도와"},
     {{{"In a fight, I'll write you later!", "I'd say yes. Ask me again after this boss."},
       {"지금 전투 중이에요, 조금 있다가 답할게요!", "네, 좋아요! 이 보스만 잡고요."},
       {"正在战斗，等会儿回你！", "可以啊，等我打完这个首领。"}}}},
    {{},
     {{{"Ha! Tell me more after the next round.", "Invite me, I'll come along."},
       {"하하, 다음 판 끝나고 더 얘기해요.", "초대해 주시면 갈게요!"},
       {"哈哈，打完这一局再聊。", "邀请我吧，我马上来！"}}}}};

Language LanguageOf(std::string_view text) {
  // Adding 2 to i, rather than subtracting it from the size, keeps texts shorter than three bytes
  // from wrapping round.
  for (std::size_t i = 0; i + 2 < text.size(); ++i) {
    const auto byte = [&](std::size_t at) { return static_cast<unsigned>(static_cast<unsigned char>(text[at])); };
    if ((byte(i) & 0xF0) != 0xE0) continue;
    // Korean and Chinese letters take three bytes in UTF-8. "안" is EC 95 88, which gives 0xC000 |
    // 0x540 | 0x08 = 0xC548, a Korean one. The first letter in either range decides for the whole
    // text.
    const unsigned letter = (byte(i) & 0x0F) << 12 | (byte(i + 1) & 0x3F) << 6 | (byte(i + 2) & 0x3F);
    if (letter >= 0xAC00 && letter < 0xD7A4) return kKorean;
    if (letter >= 0x4E00 && letter < 0xA000) return kChinese;
  }
  return kEnglish;
}

template <class Lines>
std::string OneOf(const Lines& lines, Random& random) {
  return lines[random.Between<std::size_t>(0, std::size(lines))];
}

}  // namespace

std::string RivalLine(const Database::game::GameTables& rival, Random& random) {
  constexpr std::array languages = {kEnglish, kEnglish, kKorean, kEnglish, kChinese};
  // A rival keeps his language: uid 12 gives 12 % 5 = 2, which is Korean.
  return OneOf(said[languages[static_cast<std::size_t>(rival.uid) % languages.size()]], random);
}

std::string RivalAnswer(const Database::game::GameTables&, const std::string& whisper, Random& random) {
  std::string text = whisper;
  // Only A to Z change. The bytes of multibyte letters lie outside that range and stay whole.
  for (char& letter : text) letter = letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter;
  const auto isAbout = [&text](const Topic& topic) {
    // Places in words that aren't filled are null and match nothing.
    const auto isIn = [&text](const char* word) { return word && text.find(word) != std::string::npos; };
    return !topic.words[0] || std::ranges::any_of(topic.words, isIn);
  };
  return OneOf(std::ranges::find_if(topics, isAbout)->answers[LanguageOf(whisper)], random);
}
