import { attachmentKind } from '../../../common/attachmentKind';

type FileCategory =
  'document' | 'spreadsheet' | 'presentation' | 'data' | 'code' | 'archive' | 'audio' | 'video' | 'image' | 'other';

export interface FileTypeInfo {
  /** The name shown to users, and the accessible name of the badge. */
  label: string;
  category: FileCategory;
  color: string;
  /** The short text on the badge. */
  iconText: string;
}

/** Keyed by the extension in lower case. */
export const FILE_TYPES = {
  pdf: entry('PDF', 'document', '#E74C3C', 'PDF'),
  doc: entry('Word Document', 'document', '#2B579A', 'DOC'),
  docx: entry('Word Document', 'document', '#2B579A', 'DOC'),
  txt: entry('Text File', 'document', '#95A5A6', 'TXT'),
  rtf: entry('Rich Text', 'document', '#95A5A6', 'RTF'),
  odt: entry('OpenDocument Text', 'document', '#2B579A', 'ODT'),
  md: entry('Markdown', 'document', '#333333', 'MD'),
  markdown: entry('Markdown', 'document', '#333333', 'MD'),
  xls: entry('Excel Spreadsheet', 'spreadsheet', '#217346', 'XLS'),
  xlsx: entry('Excel Spreadsheet', 'spreadsheet', '#217346', 'XLS'),
  ppt: entry('PowerPoint', 'presentation', '#D24726', 'PPT'),
  pptx: entry('PowerPoint', 'presentation', '#D24726', 'PPT'),
  csv: entry('CSV Data', 'data', '#217346', 'CSV'),
  tsv: entry('TSV Data', 'data', '#217346', 'TSV'),
  json: entry('JSON Data', 'data', '#333333', '{ }'),
  yaml: entry('YAML Config', 'data', '#CB171E', 'YML'),
  yml: entry('YAML Config', 'data', '#CB171E', 'YML'),
  toml: entry('TOML Config', 'data', '#9C4121', 'TOML'),
  xml: entry('XML Document', 'data', '#F7901E', 'XML'),
  sql: entry('SQL Query', 'data', '#4479A1', 'SQL'),
  graphql: entry('GraphQL', 'data', '#E10098', 'GQL'),
  proto: entry('Protobuf Schema', 'data', '#4285F4', 'PB'),
  c: entry('C Source Code', 'code', '#555555', '</>'),
  cpp: entry('C++ Source Code', 'code', '#00599C', '</>'),
  h: entry('C Header', 'code', '#555555', '.h'),
  rs: entry('Rust Source Code', 'code', '#DEA584', '</>'),
  go: entry('Go Source Code', 'code', '#00ADD8', '</>'),
  zig: entry('Zig Source Code', 'code', '#F7A41D', '</>'),
  swift: entry('Swift Source Code', 'code', '#FA7343', '</>'),
  kt: entry('Kotlin Source Code', 'code', '#7F52FF', '</>'),
  dart: entry('Dart Source Code', 'code', '#0175C2', '</>'),
  java: entry('Java Source Code', 'code', '#ED8B00', 'JAVA'),
  js: entry('JavaScript', 'code', '#F7DF1E', 'JS'),
  jsx: entry('React JSX', 'code', '#61DAFB', 'JSX'),
  ts: entry('TypeScript', 'code', '#3178C6', 'TS'),
  tsx: entry('React TSX', 'code', '#3178C6', 'TSX'),
  html: entry('HTML Document', 'code', '#E44D26', 'HTML'),
  css: entry('CSS Stylesheet', 'code', '#264DE4', 'CSS'),
  scss: entry('SCSS Stylesheet', 'code', '#CC6699', 'SCSS'),
  vue: entry('Vue Component', 'code', '#4FC08D', 'VUE'),
  svelte: entry('Svelte Component', 'code', '#FF3E00', 'SVT'),
  py: entry('Python Script', 'code', '#3776AB', 'PY'),
  rb: entry('Ruby Script', 'code', '#CC342D', 'RB'),
  php: entry('PHP Script', 'code', '#777BB4', 'PHP'),
  lua: entry('Lua Script', 'code', '#000080', 'LUA'),
  sh: entry('Shell Script', 'code', '#4EAA25', 'SH'),
  bash: entry('Bash Script', 'code', '#4EAA25', 'SH'),
  zsh: entry('Zsh Script', 'code', '#4EAA25', 'SH'),
  r: entry('R Script', 'code', '#276DC3', 'R'),
  zip: entry('ZIP Archive', 'archive', '#F0AD4E', 'ZIP'),
  tar: entry('TAR Archive', 'archive', '#F0AD4E', 'TAR'),
  gz: entry('GZip Archive', 'archive', '#F0AD4E', 'GZ'),
  rar: entry('RAR Archive', 'archive', '#6C2E99', 'RAR'),
  '7z': entry('7-Zip Archive', 'archive', '#333333', '7Z'),
  mp3: entry('MP3 Audio', 'audio', '#1DB954', 'MP3'),
  wav: entry('WAV Audio', 'audio', '#1DB954', 'WAV'),
  flac: entry('FLAC Audio', 'audio', '#1DB954', 'FLAC'),
  ogg: entry('OGG Audio', 'audio', '#1DB954', 'OGG'),
  m4a: entry('M4A Audio', 'audio', '#1DB954', 'M4A'),
  mp4: entry('MP4 Video', 'video', '#FF0000', 'MP4'),
  mov: entry('MOV Video', 'video', '#FF0000', 'MOV'),
  avi: entry('AVI Video', 'video', '#FF0000', 'AVI'),
  mkv: entry('MKV Video', 'video', '#FF0000', 'MKV'),
  webm: entry('WebM Video', 'video', '#FF0000', 'WEBM'),
  psd: entry('Photoshop File', 'image', '#31A8FF', 'PSD'),
  ai: entry('Illustrator File', 'image', '#FF9A00', 'AI'),
  fig: entry('Figma File', 'image', '#A259FF', 'FIG'),
  sketch: entry('Sketch File', 'image', '#FDB300', 'SK'),
  svg: entry('SVG Image', 'image', '#FFB13B', 'SVG'),
} satisfies Record<string, FileTypeInfo>;

const DEFAULT_FILE_TYPE = entry('File', 'other', '#95A5A6', 'FILE');

const MIME_FAMILIES: readonly [prefix: string, info: FileTypeInfo][] = [
  ['image/', entry('Image', 'image', '#3498DB', 'IMG')],
  ['audio/', entry('Audio', 'audio', '#1DB954', 'AUD')],
  ['video/', entry('Video', 'video', '#FF0000', 'VID')],
  ['text/', FILE_TYPES.txt],
];

const MIME_WORDS: readonly [word: string, info: FileTypeInfo][] = [
  ['javascript', FILE_TYPES.js],
  ['typescript', FILE_TYPES.ts],
  ['json', FILE_TYPES.json],
  ['xml', FILE_TYPES.xml],
  ['zip', FILE_TYPES.zip],
];

const HIGHLIGHTER_LANGUAGES: Record<string, string> = {
  ts: 'typescript',
  tsx: 'typescript',
  js: 'javascript',
  jsx: 'javascript',
  py: 'python',
  rb: 'ruby',
  rs: 'rust',
  go: 'go',
  java: 'java',
  swift: 'swift',
  kt: 'kotlin',
  dart: 'dart',
  c: 'c',
  h: 'c',
  cpp: 'cpp',
  php: 'php',
  lua: 'lua',
  r: 'r',
  zig: 'zig',
  sh: 'bash',
  bash: 'bash',
  zsh: 'bash',
  html: 'html',
  vue: 'html',
  svelte: 'html',
  css: 'css',
  scss: 'scss',
  json: 'json',
  yaml: 'yaml',
  yml: 'yaml',
  toml: 'toml',
  xml: 'xml',
  sql: 'sql',
  graphql: 'graphql',
  proto: 'protobuf',
  md: 'markdown',
  markdown: 'markdown',
  txt: 'text',
};

const TEXT_DOCUMENTS = new Set(['md', 'markdown', 'txt']);

/** Returns the part after the last dot in lower case, or undefined for "notes" and "notes.". */
export function fileExtensionOf(fileName: string): string | undefined {
  const dot = fileName.lastIndexOf('.');
  return dot === -1 || dot === fileName.length - 1 ? undefined : fileName.slice(dot + 1).toLowerCase();
}

export function getFileTypeInfo(fileName: string, mimeType?: string): FileTypeInfo {
  return typeByExtension(fileName) ?? (mimeType ? fileTypeFromMime(mimeType) : undefined) ?? DEFAULT_FILE_TYPE;
}

export function fileTypeFromMime(mimeType: string): FileTypeInfo | undefined {
  if (mimeType === 'application/pdf') return FILE_TYPES.pdf;
  const family = MIME_FAMILIES.find(([prefix]) => mimeType.startsWith(prefix));
  const match = family ?? MIME_WORDS.find(([word]) => mimeType.includes(word));
  return match?.[1];
}

/** Whether a file opens as text. Only the extension decides, because the MIME type is often wrong for source code. */
export function isTextPreviewableFile(fileName: string, _mimeType?: string): boolean {
  const info = typeByExtension(fileName);
  if (!info) return false;
  return info.category === 'code' || info.category === 'data' || TEXT_DOCUMENTS.has(fileExtensionOf(fileName) ?? '');
}

export function isPdfFile(fileName: string, mimeType?: string): boolean {
  return attachmentKind(mimeType ?? '', fileName) === 'pdf';
}

/** Returns the syntax highlighter's name for the language of a text file, or "text". */
export function languageForFileName(fileName: string): string {
  const extension = fileExtensionOf(fileName) ?? '';
  return Object.hasOwn(HIGHLIGHTER_LANGUAGES, extension) ? (HIGHLIGHTER_LANGUAGES[extension] ?? 'text') : 'text';
}

function typeByExtension(fileName: string): FileTypeInfo | undefined {
  const extension = fileExtensionOf(fileName);
  // Guards against names such as "notes.constructor".
  return extension && Object.hasOwn(FILE_TYPES, extension)
    ? FILE_TYPES[extension as keyof typeof FILE_TYPES]
    : undefined;
}

function entry(label: string, category: FileCategory, color: string, iconText: string): FileTypeInfo {
  return { label, category, color, iconText };
}
