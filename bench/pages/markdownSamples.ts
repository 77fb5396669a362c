/**
 * Returns a reply like those of models: prose with links and code, lists, tables and code blocks in several languages.
 */
export function sampleReply(length: number): string {
  // Adds whole sections until the text is long enough, then cuts it to exactly `length`, so the
  // end may fall in the middle of a table or a code block. The text depends on nothing but
  // `length`, and a shorter reply is the beginning of a longer one. A length of 0 gives an empty
  // string.
  let text = '';
  for (let section = 1; text.length < length; section += 1) text += sampleSection(section);
  return text.slice(0, length);
}

/**
 * The number goes into the heading, links and table, so sections differ from one another: section
 * 2 speaks of the first 6 lines, 34 MB a second and a piece of 128 KB. The blank line at the end
 * keeps the next heading apart from the list.
 */
function sampleSection(n: number): string {
  // Sections count from 1, so the first takes `CODE[1]`, Python, the second SQL, and the third,
  // with 3 % 3 = 0, TypeScript.
  const code = CODE[n % CODE.length] ?? '';
  return `## Step ${n}: read the file in pieces

The **first ${n * 3} lines** hold the header, so \`readHeader(${n})\` comes before anything else. Most files are small, but a
log of *several gigabytes* must not end up in memory; see [the notes on streams](https://example.org/notes/${n}) for the
details, and https://example.org/limits?page=${n} for the limits that apply.

- **Memory:** one piece at a time, at most \`${n}\` MB
- **Errors:** a broken line is reported with its number and skipped
- **Order:** pieces arrive in the order in which they were written
- **Speed:** about ${n * 17} MB a second on an ordinary disk[1](https://example.org/${n})

| Piece size | Time | Memory |
|:--|--:|--:|
| ${n} KB | ${n * 12} ms | 2 MB |
| ${n * 8} KB | ${n * 4} ms | 3 MB |
| ${n * 64} KB | ${n * 3} ms | 9 MB |

${code}

1. Open the file and read the header.
2. Split what follows at line ends, and keep the unfinished rest.
3. Close the file, also after an error.

`;
}

/**
 * Backticks are escaped because the samples are template strings themselves, and `\\n` puts a
 * backslash and an n into the shown code instead of a line break.
 */
const CODE = [
  `\`\`\`typescript
// Reads one line at a time, whatever the size of the file.
export async function* readLines(path: string): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  let rest = '';
  for await (const piece of createReadStream(path, { highWaterMark: 65_536 })) {
    const lines = (rest + decoder.decode(piece, { stream: true })).split('\\n');
    rest = lines.pop() ?? '';
    yield* lines;
  }
  if (rest !== "") yield rest;
}
\`\`\``,
  `\`\`\`python
def read_lines(path, size=65536):
    """Reads one line at a time, whatever the size of the file."""
    rest = ""
    with open(path, encoding="utf-8") as file:
        while piece := file.read(size):
            *lines, rest = (rest + piece).split("\\n")
            yield from lines  # in order
    if rest:
        yield rest
\`\`\``,
  `\`\`\`sql
SELECT path, COUNT(*) AS lines, MAX(length) AS longest
FROM lines JOIN files ON files.id = lines.file_id
WHERE files.size > 1024 -- small files need no index
GROUP BY path ORDER BY longest DESC LIMIT 20;
\`\`\``,
];
