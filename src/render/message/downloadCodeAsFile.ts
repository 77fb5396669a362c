/*
 * Saves a code block as a text file whose extension follows from its language. The table is
 * written by extension because several names can share one, and is turned round once for the
 * lookup by language.
 */
import { downloadFile } from './downloadFile';

/** The names of the languages that use each file extension. */
const LANGUAGES_BY_EXTENSION: Record<string, string> = {
  ts: 'typescript ts',
  js: 'javascript js',
  py: 'python py',
  go: 'go',
  rs: 'rust rs',
  java: 'java',
  c: 'c',
  cpp: 'cpp c++',
  php: 'php',
  rb: 'ruby rb',
  swift: 'swift',
  kt: 'kotlin kt',
  scala: 'scala',
  dart: 'dart',
  lua: 'lua',
  r: 'r',
  pl: 'perl pl',
  hs: 'haskell hs',
  ex: 'elixir ex',
  zig: 'zig',
  sql: 'sql',
  json: 'json',
  yaml: 'yaml',
  yml: 'yml',
  toml: 'toml',
  xml: 'xml',
  html: 'html',
  css: 'css',
  scss: 'scss',
  less: 'less',
  sh: 'bash shell sh',
  zsh: 'zsh',
  md: 'markdown md',
  mmd: 'mermaid',
  txt: 'text',
  tsx: 'tsx',
  jsx: 'jsx',
  vue: 'vue',
  svg: 'svg',
  graphql: 'graphql',
  proto: 'protobuf proto',
};
const FILES_WITHOUT_EXTENSION = ['dockerfile', 'docker'];

/**
 * "ruby rb" gives two entries, ruby → rb and rb → rb. The names must be in lower case, as the
 * lookup lowers its input.
 */
const CODE_FILE_EXTENSIONS = new Map(
  Object.entries(LANGUAGES_BY_EXTENSION).flatMap(([extension, languages]) =>
    languages.split(' ').map((language) => [language, extension]),
  ),
);

export function downloadCodeAsFile(code: string, language: string): void {
  downloadFile(code, codeFileName(language), 'text/plain;charset=utf-8');
}

function codeFileName(language: string): string {
  // "Dockerfile" gives plain "code"; an unknown language gives "code.txt".
  return FILES_WITHOUT_EXTENSION.includes(language.toLowerCase()) ? 'code' : `code.${codeFileExtension(language)}`;
}

export function codeFileExtension(language: string): string {
  return CODE_FILE_EXTENSIONS.get(language.toLowerCase()) ?? 'txt';
}
