/**
 * Describes the tokens of each language as sources of regular expressions, and offers the lists by
 * language name. Helpers turn a pattern or a list of words into a rule, and shared rules are
 * combined with a language's own into an ordered array. highlightCode.ts joins an array into one
 * expression, takes the leftmost match and continues after it, so a keyword inside a string isn't
 * found. Order decides only between rules that match at the same position: constants and keywords
 * therefore stand before the broad patterns for capitalised names and calls.
 */
export type SyntaxClass =
  'comment' | 'string' | 'meta' | 'constant' | 'number' | 'keyword' | 'type' | 'function' | 'attr' | 'tag';

/**
 * The source of a regular expression. It must not have capturing groups, because the scanner identifies the rule by its
 * group.
 */
export interface SyntaxRule {
  /**
   * Becomes the CSS class of the token, with `hl-` in front.
   */
  cls: SyntaxClass;
  /**
   * Compiled with the flags `g` and `m`: `^` matches at every line, `.` stops at a line break, and
   * case counts. It must match at least one character, because `scanCode` continues at the end of
   * the match and would never get past an empty one.
   */
  pattern: string;
}

/**
 * Keeps backslashes as they are written: `\b` reaches the regular expression as a word boundary,
 * not as a backspace character.
 */
const { raw } = String;

const rule = (cls: SyntaxClass) => (pattern: string) => ({ cls, pattern });
const comment = rule('comment');
const string = rule('string');
const meta = rule('meta');
const constant = rule('constant');
const number = rule('number');
const type = rule('type');
const functionName = rule('function');
const attr = rule('attr');
const tag = rule('tag');
const keyword = rule('keyword');

/**
 * Turns `if else` into `\b(?:if|else)\b`. Without `trim`, a list that begins with a line break
 * would get an empty alternative, which matches without consuming anything. The order within a
 * list doesn't matter: in `int8`, the alternative `int` fails at the closing `\b`, and `int8` is
 * tried next. The words aren't escaped, so they can't contain special characters.
 */
function words(cls: SyntaxClass, list: string): SyntaxRule {
  return { cls, pattern: raw`\b(?:${list.trim().split(/\s+/).join('|')})\b` };
}
const keywords = (list: string) => words('keyword', list);
const types = (list: string) => words('type', list);
const builtIns = (list: string) => words('function', list);

/**
 * Ends before the line break. The text that `scanCode` appends begins with one, so a comment in
 * the last line counts as closed.
 */
const SLASH_COMMENT = comment('//.*');
const BLOCK_COMMENT = comment(raw`/\*[\s\S]*?\*/`);
const HASH_COMMENT = comment('#.*');
const DASH_COMMENT = comment('--.*');
/**
 * Runs of ordinary characters alternate with escaped pairs: `"a\"b"` is read as `a`, `\"`, `b` and
 * the closing quote. Each character fits only one of the two, so there is a single way to read a
 * string, and a failed match doesn't try others. Line breaks are allowed in it.
 */
const DOUBLE_QUOTED = raw`"[^"\\]*(?:\\[\s\S][^"\\]*)*"`;
const SINGLE_QUOTED = raw`'[^'\\]*(?:\\[\s\S][^'\\]*)*'`;
const DOUBLE_STRING = string(DOUBLE_QUOTED);
const SINGLE_STRING = string(SINGLE_QUOTED);
/**
 * An ordinary string with doubled backslashes, because a backtick would end a raw template.
 * Expressions in `${}` are coloured as part of the text.
 */
const BACKTICK_STRING = string('`[^`\\\\]*(?:\\\\[\\s\\S][^`\\\\]*)*`');
/**
 * Has to stand before the rule for simple quotes, which matches at the same position and would
 * take the first two quotes as an empty string.
 */
const TRIPLE_DOUBLE_STRING = string(raw`"""[\s\S]*?"""`);
const TRIPLE_SINGLE_STRING = string(raw`'''[\s\S]*?'''`);
/**
 * Matches `0x1F`, `1_000` and `1.5e-3` as a whole. A sign in front isn't included. The closing
 * `\b` rejects digits that run into letters: nothing in `10px` matches.
 */
const NUMBER = number(raw`\b(?:0[xXbBoO][\da-fA-F_]+|\d[\d_]*(?:\.[\d_]+)?(?:[eE][+-]?\d+)?)\b`);
/**
 * One list for many languages, so `None` is also coloured in JavaScript. Case counts: `NULL` isn't
 * covered, and languages that need it add it themselves.
 */
const CONSTANT = words('constant', 'true false null undefined nil None True False NaN Infinity');
/**
 * The lookahead leaves the parenthesis out of the token: `f (a)` gives `f`. White space before it
 * may include line breaks, so the colour of a name can depend on a later line. This rule stands
 * last in the lists that use it, because `if (` would otherwise be a call.
 */
const CALL = functionName(raw`\b[A-Za-z_]\w*\b(?=\s*\()`);
const ANNOTATION = meta(raw`@[A-Za-z_]\w*`);
/**
 * Stands after constants and keywords, so that `None` and `Self` keep their own class, and before
 * `CALL`, so that `Foo(` is a type.
 */
const CAPITALISED = type(raw`\b[A-Z]\w*`);
/**
 * Both braces are optional: `$a` and `${a}` match as a whole, and of `${a:-b}` the beginning
 * `${a`. Inside quotes, the variable belongs to the string, which begins earlier.
 */
const SHELL_VARIABLE = attr(raw`\$\{?[A-Za-z_]\w*\}?`);

const C_COMMENTS = [SLASH_COMMENT, BLOCK_COMMENT];
const STRINGS = [DOUBLE_STRING, SINGLE_STRING];
/**
 * For languages in which names or the text between the code can contain single quotes: "don't" doesn't begin a string.
 */
const STRINGS_BESIDE_WORDS = [DOUBLE_STRING, string(`(?<!\\w)${SINGLE_QUOTED}`)];

/**
 * The line breaks are harmless, because `words` splits the list at white space of any length.
 */
const JAVASCRIPT_KEYWORDS = `
  break case catch class const continue debugger default delete do else export extends finally for function if import
  in instanceof let new return static super switch this throw try typeof var void while with yield async await of get
  set from as`;
const JAVASCRIPT_LITERALS = [
  ...C_COMMENTS,
  BACKTICK_STRING,
  ...STRINGS_BESIDE_WORDS,
  // The length is limited, because every slash in a long line could begin a regular expression.
  string(raw`/(?![*/])(?:[^/\\\n]|\\.){1,400}/[gimsuy]*`),
  ANNOTATION,
  CONSTANT,
  NUMBER,
];

/**
 * Takes the rest of the line as one token, so the file name in `#include "a.h"` isn't coloured as
 * a string. White space after `#` is allowed.
 */
const C_PREPROCESSOR = meta(raw`#\s*(?:include|define|undef|ifdef|ifndef|if|elif|else|endif|pragma|error|warning)\b.*`);
/**
 * Shared by C and C++, which append their own words. A change here affects both.
 */
const C_KEYWORDS = `
  auto break case char const continue default do double else enum extern float for goto if inline int long register
  return short signed sizeof static struct switch typedef union unsigned void volatile while`;
const C_TYPES = `
  size_t ssize_t ptrdiff_t int8_t int16_t int32_t int64_t uint8_t uint16_t uint32_t uint64_t intptr_t uintptr_t FILE`;

/**
 * A prefix letter belongs to the string: `f"a"` is a single token. The built-in functions have the
 * same class as calls, but are also coloured without a parenthesis, like `len` in `map(len, a)`.
 */
const PYTHON = [
  HASH_COMMENT,
  TRIPLE_DOUBLE_STRING,
  TRIPLE_SINGLE_STRING,
  string(`[fFrRbBuU]?${DOUBLE_QUOTED}`),
  string(`[fFrRbBuU]?${SINGLE_QUOTED}`),
  ANNOTATION,
  CONSTANT,
  NUMBER,
  keywords(`
    and as assert async await break class continue def del elif else except finally for from global if import in is
    lambda nonlocal not or pass raise return try while with yield`),
  types(`
    int float complex bool str bytes bytearray list tuple dict set frozenset object type Exception BaseException
    ValueError TypeError KeyError IndexError AttributeError RuntimeError StopIteration`),
  builtIns(`
    print len range enumerate zip map filter sorted reversed sum min max abs round open input isinstance issubclass
    hasattr getattr setattr delattr callable iter next any all repr format hash id dir vars globals locals eval exec
    compile super property staticmethod classmethod ord chr hex oct bin`),
  CALL,
];

const JAVASCRIPT = [...JAVASCRIPT_LITERALS, keywords(JAVASCRIPT_KEYWORDS), CALL];

/**
 * The additional keywords continue the JavaScript list in the same template, where the line break
 * separates `as` from `type`. The types stand before `CALL`, so `Error(` is a type and not a
 * function.
 */
const TYPESCRIPT = [
  ...JAVASCRIPT_LITERALS,
  keywords(`${JAVASCRIPT_KEYWORDS}
    type interface enum namespace module declare abstract implements readonly keyof infer is asserts satisfies override
    using`),
  types(`
    string number boolean any unknown never object symbol bigint Array Promise Record Partial Required Readonly Pick
    Omit Exclude Extract NonNullable ReturnType Parameters Awaited Map Set Date Error RegExp`),
  CALL,
];

/**
 * Text in backticks has its own rule here instead of `BACKTICK_STRING`: a backslash isn't an
 * escape in it, so a backtick after a backslash still closes it.
 */
const GO = [
  ...C_COMMENTS,
  DOUBLE_STRING,
  string('`[^`]*`'),
  SINGLE_STRING,
  CONSTANT,
  NUMBER,
  keywords(`
    break case chan const continue default defer else fallthrough for func go goto if import interface map package
    range return select struct switch type var`),
  types(`
    bool string int int8 int16 int32 int64 uint uint8 uint16 uint32 uint64 uintptr byte rune float32 float64 complex64
    complex128 error any comparable`),
  builtIns('append cap close complex copy delete imag len make new panic print println real recover'),
  CALL,
];

const RUST = [
  ...C_COMMENTS,
  DOUBLE_STRING,
  string(`\\br#*${DOUBLE_QUOTED}#*`),
  // A single character, because lifetimes such as 'a have no closing quote.
  string(raw`'(?:[^'\\\n]|\\[^\n][^'\n]{0,9})'`),
  meta(raw`#!?\[[^\]\n]{0,400}\]`),
  CONSTANT,
  NUMBER,
  keywords(`
    as async await break const continue crate dyn else enum extern fn for if impl in let loop match mod move mut pub
    ref return self Self static struct super trait type unsafe use where while union macro_rules`),
  types(`
    i8 i16 i32 i64 i128 isize u8 u16 u32 u64 u128 usize f32 f64 bool char str String Vec Option Result Box Rc Arc
    HashMap HashSet Cell RefCell`),
  CAPITALISED,
  CALL,
];

/**
 * Of the types, the lowercase ones depend on the list. `CAPITALISED` would give the same class to
 * the others, and to names that aren't listed: in `new Foo(1)`, `Foo` is a type.
 */
const JAVA = [
  ...C_COMMENTS,
  ...STRINGS,
  ANNOTATION,
  CONSTANT,
  NUMBER,
  keywords(`
    abstract assert break case catch class const continue default do else enum extends final finally for goto if
    implements import instanceof interface native new package private protected public return static strictfp super
    switch synchronized this throw throws transient try void volatile while var record sealed permits yield`),
  types(`
    boolean byte char double float int long short String Object Integer Long Double Float Boolean Character Byte Short
    Number Math System List ArrayList Map HashMap Set HashSet Collection Optional Stream Iterator Exception
    RuntimeException Thread Runnable`),
  CAPITALISED,
  CALL,
];

/**
 * `NULL` is added here because the shared constants contain only `null`.
 */
const C = [
  ...C_COMMENTS,
  C_PREPROCESSOR,
  ...STRINGS,
  CONSTANT,
  words('constant', 'NULL'),
  NUMBER,
  keywords(`${C_KEYWORDS}
    restrict _Alignas _Alignof _Atomic _Bool _Complex _Generic _Imaginary _Noreturn _Static_assert _Thread_local`),
  types(`${C_TYPES} bool`),
  CALL,
];

/**
 * `std::vector` is one token. In `vector` alone, the list of types applies. `bool` is among the
 * keywords here, but among the types in C.
 */
const CPP = [
  ...C_COMMENTS,
  C_PREPROCESSOR,
  ...STRINGS,
  CONSTANT,
  words('constant', 'NULL nullptr'),
  NUMBER,
  keywords(`${C_KEYWORDS}
    alignas alignof and and_eq asm bitand bitor bool catch char8_t char16_t char32_t class compl concept consteval
    constexpr constinit const_cast co_await co_return co_yield decltype delete dynamic_cast explicit export friend
    mutable namespace new noexcept not not_eq operator or or_eq private protected public reinterpret_cast requires
    static_assert static_cast template this thread_local throw try typeid typename using virtual wchar_t xor xor_eq`),
  types(`${C_TYPES}
    string string_view vector map set unordered_map unordered_set pair tuple array deque optional variant unique_ptr
    shared_ptr weak_ptr`),
  type(raw`\bstd::\w+`),
  CAPITALISED,
  CALL,
];

/**
 * A heredoc ends at the first later line that begins with a name and a semicolon. The text that
 * `scanCode` appends ends with such a line, so an open heredoc is recognised as unclosed, too.
 */
const PHP = [
  ...C_COMMENTS,
  HASH_COMMENT,
  ...STRINGS,
  string(raw`<<<['"]?[A-Za-z_]\w*['"]?[\s\S]*?\n[A-Za-z_]\w*;`),
  attr(raw`\$[A-Za-z_]\w*`),
  CONSTANT,
  NUMBER,
  keywords(`
    abstract and array as break callable case catch class clone const continue declare default do echo else elseif
    empty enddeclare endfor endforeach endif endswitch endwhile enum eval exit extends final finally fn for foreach
    function global goto if implements include include_once instanceof insteadof interface isset list match namespace
    new or print private protected public readonly require require_once return static switch throw trait try unset use
    var while xor yield`),
  CALL,
];

const RUBY = [
  HASH_COMMENT,
  comment(raw`=begin[\s\S]*?=end`),
  ...STRINGS,
  string(raw`:[A-Za-z_]\w*`),
  attr(raw`@@?[A-Za-z_]\w*`),
  CONSTANT,
  NUMBER,
  keywords(`
    BEGIN END alias and begin break case class def defined do else elsif end ensure for if in module next not or redo
    rescue retry return self super then undef unless until when while yield require require_relative include extend
    attr_reader attr_writer attr_accessor private protected public raise lambda`),
  CAPITALISED,
  CALL,
];

/**
 * Single quotes don't delimit strings in Swift, so only double ones have a rule.
 */
const SWIFT = [
  ...C_COMMENTS,
  DOUBLE_STRING,
  ANNOTATION,
  CONSTANT,
  NUMBER,
  keywords(`
    actor as associatedtype async await break case catch class continue convenience default defer deinit didSet do
    dynamic else enum extension fallthrough fileprivate final for func get guard if import in indirect infix init inout
    internal is isolated lazy let mutating nonisolated nonmutating open operator optional override postfix
    precedencegroup prefix private protocol public repeat required rethrows return self Self set some static struct
    subscript super switch throw throws try typealias unowned var weak where while willSet`),
  types(`
    Int Int8 Int16 Int32 Int64 UInt UInt8 UInt16 UInt32 UInt64 Float Double Bool String Character Array Dictionary Set
    Optional Any Void`),
  CAPITALISED,
  CALL,
];

/**
 * `"""a "b" c"""` is one string, because the rule for three quotes comes before `STRINGS`.
 */
const KOTLIN = [
  ...C_COMMENTS,
  TRIPLE_DOUBLE_STRING,
  ...STRINGS,
  ANNOTATION,
  CONSTANT,
  NUMBER,
  keywords(`
    abstract actual annotation as break by catch class companion const constructor continue crossinline data do dynamic
    else enum expect external final finally for fun get if import in infix init inline inner interface internal is
    lateinit noinline object open operator out override package private protected public reified return sealed set
    super suspend tailrec this throw try typealias typeof val value var vararg when where while`),
  types(`
    Any Unit Nothing Boolean Byte Short Int Long Float Double Char String Array List MutableList Map MutableMap Set
    MutableSet Pair Sequence Result`),
  CAPITALISED,
  CALL,
];

/**
 * The listed keywords are in capitals, and case counts: `COUNT(` is a keyword, while `count(`
 * reaches `CALL` and is a function.
 */
const SQL = [
  DASH_COMMENT,
  BLOCK_COMMENT,
  SINGLE_STRING,
  DOUBLE_STRING,
  CONSTANT,
  NUMBER,
  keywords(`
    SELECT FROM WHERE AND OR NOT IN IS NULL LIKE ILIKE BETWEEN EXISTS ALL ANY DISTINCT AS ON USING JOIN INNER LEFT
    RIGHT FULL OUTER CROSS NATURAL GROUP BY HAVING ORDER ASC DESC LIMIT OFFSET FETCH UNION INTERSECT EXCEPT INSERT INTO
    VALUES UPDATE SET DELETE RETURNING CREATE ALTER DROP TRUNCATE TABLE VIEW INDEX DATABASE SCHEMA SEQUENCE TRIGGER
    FUNCTION PROCEDURE ADD COLUMN CONSTRAINT PRIMARY FOREIGN KEY REFERENCES UNIQUE CHECK DEFAULT CASCADE IF BEGIN
    COMMIT ROLLBACK TRANSACTION GRANT REVOKE WITH RECURSIVE CASE WHEN THEN ELSE END OVER PARTITION COUNT SUM AVG MIN
    MAX COALESCE CAST INT INTEGER BIGINT DECIMAL VARCHAR TEXT BOOLEAN DATE TIMESTAMP`),
  CALL,
];

/**
 * A string before a colon is a key. This rule must come first, because `DOUBLE_STRING` matches the
 * same text: `{"a": "b"}` gives the key `"a"` and the string `"b"`. The colon itself isn't part of
 * the token.
 */
const JSON_RULES = [attr(raw`${DOUBLE_QUOTED}(?=\s*:)`), DOUBLE_STRING, CONSTANT, NUMBER];

/**
 * A key stands at the beginning of a line, and its indentation belongs to the token. `[ \t]`
 * instead of `\s` keeps the search within the line: with `\s`, each of thousands of empty lines
 * would be searched through all that follow.
 */
const YAML = [HASH_COMMENT, ...STRINGS_BESIDE_WORDS, attr(raw`^[ \t]*[\w.-]+(?=[ \t]*:)`), CONSTANT, NUMBER];

/**
 * `echo` and the other commands are coloured wherever they occur as whole words, because they are
 * called without parentheses.
 */
const BASH = [
  HASH_COMMENT,
  ...STRINGS,
  SHELL_VARIABLE,
  CONSTANT,
  NUMBER,
  keywords(`
    if then else elif fi for while until do done case esac in function select time return exit break continue local
    export declare readonly unset shift source alias set trap eval exec test wait coproc`),
  builtIns(`
    echo printf read cd pwd ls cp mv rm mkdir rmdir touch cat head tail less grep sed awk cut sort uniq wc find xargs
    tar zip unzip chmod chown ssh scp curl wget git docker npm node python pip sudo`),
  CALL,
];

/**
 * A tag is divided: `<p id='a'>` gives `<p`, `id`, `'a'` and `>`. The apostrophe in `It's` follows
 * a letter, so the text between tags doesn't begin a string.
 */
const HTML = [
  comment(raw`<!--[\s\S]*?-->`),
  ...STRINGS_BESIDE_WORDS,
  tag(raw`</?[A-Za-z][\w:-]*`),
  tag('/?>'),
  attr(raw`(?<![A-Za-z-])[A-Za-z-]+(?=\s*=)`),
  constant(raw`&(?:[A-Za-z]+|#\d+);`),
];

/**
 * The rule for selectors comes before the one for colours: `#fff` gets the class `tag`, and
 * `#0af`, which begins with a digit, the class `number`. The lookbehind lets a property start only
 * at the beginning of a name. Without it, a long name with no colon after it would be searched
 * again from each of its letters.
 */
const CSS = [
  BLOCK_COMMENT,
  ...STRINGS,
  tag(raw`[.#][A-Za-z_-][\w-]*`),
  meta(raw`@[A-Za-z-]+`),
  attr(raw`(?<![A-Za-z-])[A-Za-z-]+(?=\s*:)`),
  NUMBER,
  number(raw`#[\da-fA-F]{3,8}\b`),
  keywords('important inherit initial unset revert auto none'),
  CALL,
];

const SCALA = [
  ...C_COMMENTS,
  TRIPLE_DOUBLE_STRING,
  ...STRINGS,
  ANNOTATION,
  CONSTANT,
  NUMBER,
  keywords(`
    abstract case catch class def derives do else end enum export extends extension final finally for forSome given if
    implicit import infix inline lazy match new object opaque open override package private protected return sealed
    super then this throw trait transparent try type using val var while with yield`),
  types(`
    Any AnyRef AnyVal Unit Nothing Null Boolean Byte Short Int Long Float Double Char String BigInt BigDecimal Array
    List Seq Vector Map Set Option Some Either Left Right Try Success Failure Future`),
  CAPITALISED,
  CALL,
];

/**
 * Both kinds of triple quotes stand before `STRINGS`. Otherwise `'''a'''` would be divided into
 * `''`, `'a'` and `''`.
 */
const DART = [
  ...C_COMMENTS,
  TRIPLE_DOUBLE_STRING,
  TRIPLE_SINGLE_STRING,
  ...STRINGS,
  ANNOTATION,
  CONSTANT,
  NUMBER,
  keywords(`
    abstract as assert async await base break case catch class const continue covariant default deferred do dynamic
    else enum export extends extension external factory final finally for get hide if implements import in interface is
    late library mixin new of on operator part required rethrow return sealed set show static super switch sync this
    throw try typedef var void when while with yield`),
  types(`
    int double num bool String Object List Map Set Iterable Future Stream Duration DateTime Function Never Null Symbol
    Widget`),
  CAPITALISED,
  CALL,
];

/**
 * The block comment must precede `DASH_COMMENT`, which matches at the same position but ends with
 * the line. If a block comment isn't closed, its rule is dropped, and `DASH_COMMENT` colours the
 * rest of that line.
 */
const LUA = [
  comment(raw`--\[\[[\s\S]*?\]\]`),
  DASH_COMMENT,
  string(raw`\[\[[\s\S]*?\]\]`),
  ...STRINGS,
  CONSTANT,
  NUMBER,
  keywords('and break do else elseif end for function goto if in local not or repeat return then until while'),
  CALL,
];

/**
 * `TRUE`, `FALSE` and `NULL` are listed as keywords, because the shared constants don't contain
 * them in capitals.
 */
const R = [
  HASH_COMMENT,
  ...STRINGS,
  CONSTANT,
  words('constant', 'NA NA_integer_ NA_real_ NA_complex_ NA_character_'),
  NUMBER,
  keywords(`
    if else repeat while function for in next break return library require source TRUE FALSE NULL Inf invisible`),
  CALL,
];

/**
 * Names can contain quotes, as in `foldl'`: after a letter, a quote doesn't begin a string. The
 * pattern for types includes them for the same reason.
 */
const HASKELL = [
  DASH_COMMENT,
  comment(raw`\{-[\s\S]*?-\}`),
  ...STRINGS_BESIDE_WORDS,
  CONSTANT,
  NUMBER,
  keywords(`
    as case class data default deriving do else family forall foreign hiding if import in infix infixl infixr instance
    let module newtype of qualified then type where`),
  type(raw`\b[A-Z][\w']*`),
  CALL,
];

/**
 * The dot in the last pattern keeps a qualified module name such as `A.B` together as one token.
 */
const ELIXIR = [
  HASH_COMMENT,
  TRIPLE_DOUBLE_STRING,
  ...STRINGS,
  string(raw`:[A-Za-z_]\w*`),
  ANNOTATION,
  CONSTANT,
  NUMBER,
  keywords(`
    after alias and case catch cond def defdelegate defexception defguard defimpl defmacro defmacrop defmodule
    defoverridable defp defprotocol defstruct do else end fn for if import in not or quote raise receive require rescue
    super throw try unless unquote use when with`),
  type(raw`\b[A-Z][\w.]*`),
  CALL,
];

const ZIG = [
  SLASH_COMMENT,
  ...STRINGS,
  CONSTANT,
  NUMBER,
  keywords(`
    addrspace align allowzero and anyframe anytype asm async await break callconv catch comptime const continue defer
    else enum errdefer error export extern fn for if inline linksection noalias noinline nosuspend opaque or orelse
    packed pub resume return struct suspend switch test threadlocal try union unreachable usingnamespace var volatile
    while`),
  types(`
    i8 i16 i32 i64 i128 isize u8 u16 u32 u64 u128 usize f16 f32 f64 f80 f128 bool void noreturn type anyerror
    comptime_int comptime_float`),
  CALL,
];

/**
 * A fenced block ends at the next backtick, which must belong to a closing fence, so a block with
 * backticks in its code doesn't match. The limits in the pattern for links keep a line of many
 * opening brackets fast: from each of them, at most 200 characters are read. List markers include
 * their indentation, but not the space after them.
 */
const MARKDOWN = [
  keyword(raw`^#{1,6}[ \t].*`),
  keyword(raw`\*\*[^*]+\*\*`),
  string(raw`\*[^*]+\*`),
  meta('^[ \\t]*```[^`]+```'),
  meta('`[^`\\n]+`'),
  functionName(raw`\[[^\]\n]{1,200}\]\([^)\n]{1,400}\)`),
  number(raw`^[ \t]*[-*+](?=[ \t])`),
  number(raw`^[ \t]*\d+\.(?=[ \t])`),
  comment('^>.*'),
];

const PERL = [
  HASH_COMMENT,
  ...STRINGS,
  attr(raw`\$[A-Za-z_]\w*`),
  attr(raw`@[A-Za-z_]\w*`),
  attr(raw`%[A-Za-z_]\w*`),
  CONSTANT,
  NUMBER,
  keywords(`
    my our local use no package sub return if elsif else unless while until for foreach do last next redo goto and or
    not xor eq ne lt gt le ge cmp x die warn print printf say open close push pop shift unshift keys values bless`),
  CALL,
];

/**
 * An instruction counts only at the beginning of a line, after optional indentation, so the word
 * `COPY` in an argument stays plain.
 */
const DOCKERFILE = [
  HASH_COMMENT,
  ...STRINGS,
  SHELL_VARIABLE,
  keyword(
    raw`^[ \t]*(?:FROM|RUN|CMD|LABEL|MAINTAINER|EXPOSE|ENV|ADD|COPY|ENTRYPOINT|VOLUME|USER|WORKDIR|ARG|ONBUILD|STOPSIGNAL|HEALTHCHECK|SHELL)\b`,
  ),
];

/**
 * `[a.b]` is the header of a table. The comma in `[1, 2]` isn't among the permitted characters, so
 * the numbers of this array are coloured separately.
 */
const TOML = [
  HASH_COMMENT,
  TRIPLE_DOUBLE_STRING,
  TRIPLE_SINGLE_STRING,
  ...STRINGS,
  tag(raw`\[[\w."' -]{1,400}\]`),
  attr(raw`(?<![\w.-])[A-Za-z_][\w.-]*(?=\s*=)`),
  CONSTANT,
  NUMBER,
];

/**
 * There is no rule for calls: in `rpc Get(A)`, both `Get` and `A` are coloured as types because of
 * their capitals.
 */
const PROTOBUF = [
  ...C_COMMENTS,
  ...STRINGS,
  NUMBER,
  keywords(`
    syntax package import option message enum service rpc returns stream oneof map repeated optional required reserved
    extensions extend to max public weak`),
  types(`
    double float int32 int64 uint32 uint64 sint32 sint64 fixed32 fixed64 sfixed32 sfixed64 bool string bytes`),
  CAPITALISED,
];

const GRAPHQL = [
  HASH_COMMENT,
  DOUBLE_STRING,
  CONSTANT,
  NUMBER,
  keywords(`
    query mutation subscription fragment on type interface union enum input scalar schema directive extend implements
    repeatable`),
  types('Int Float String Boolean ID'),
  CAPITALISED,
  ANNOTATION,
];

/**
 * Each key holds the names of a language, separated by exactly one space, because it is split at
 * single spaces. They must be lowercase: `compileSyntaxRules` converts the requested name before
 * it looks it up. If a name occurred in two keys, the later one would win.
 */
const RULES_BY_NAMES: Record<string, SyntaxRule[]> = {
  'python py': PYTHON,
  'javascript js jsx': JAVASCRIPT,
  'typescript ts tsx': TYPESCRIPT,
  go: GO,
  'rust rs': RUST,
  java: JAVA,
  c: C,
  'cpp c++': CPP,
  php: PHP,
  'ruby rb': RUBY,
  swift: SWIFT,
  'kotlin kt': KOTLIN,
  sql: SQL,
  json: JSON_RULES,
  'yaml yml': YAML,
  'bash shell sh zsh': BASH,
  'html xml svg vue': HTML,
  'css scss less': CSS,
  scala: SCALA,
  dart: DART,
  lua: LUA,
  r: R,
  'haskell hs': HASKELL,
  'elixir ex exs': ELIXIR,
  zig: ZIG,
  'markdown md': MARKDOWN,
  'perl pl': PERL,
  'dockerfile docker': DOCKERFILE,
  toml: TOML,
  'protobuf proto': PROTOBUF,
  'graphql gql': GRAPHQL,
};

/** The rules of each language by its names. The first rule that matches at a position wins, so their order matters. */
export const SYNTAX_RULES: ReadonlyMap<string, readonly SyntaxRule[]> = new Map(
  Object.entries(RULES_BY_NAMES).flatMap(([names, rules]) => names.split(' ').map((name) => [name, rules] as const)),
);
