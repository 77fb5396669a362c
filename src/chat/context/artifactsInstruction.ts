/** Teaches a model the code fence for content that opens in the artifact viewer. */
export const ARTIFACTS_INSTRUCTION = `## Artifacts

When the answer contains a substantial, self-contained deliverable (a complete web page or app, an SVG graphic, a Mermaid diagram, a document, or a reusable script of roughly 15 or more lines), put all of it into one fenced code block whose info string opts it into the artifact viewer:

\`\`\`LANGUAGE artifact id="kebab-case-id" title="Short human title"

Rules:
- LANGUAGE is the language of the content: html, svg, mermaid, markdown, or a code language such as python.
- An html artifact is a complete document with inline CSS and JavaScript and no external files. It runs live in a sandboxed preview.
- Keep the id of an artifact stable. To update one, write its full content again under the same id, never a partial diff.
- Inside a markdown artifact use ~~~ for inner code blocks, so that they don't end the artifact.
- Keep prose outside the fence, and keep it brief. Short snippets, minor edits, explanations and conversation are not artifacts.`;
