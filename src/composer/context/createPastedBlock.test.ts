import { expect, test } from 'vitest';
import { createPastedBlock, guessPastedLanguage } from './createPastedBlock';

test('a block keeps its text as it is and counts the empty last line', () => {
  expect(createPastedBlock('a\nb\n')).toMatchObject({ text: 'a\nb\n', lineCount: 3, charCount: 4, language: 'Text' });
});

test.each([
  ['HTML', '<div class="card">'],
  ['TypeScript', 'export default interface Card {'],
  ['JavaScript', "const fs = require('node:fs')"],
  ['JavaScript', 'function add(a, b) { return a + b }'],
  ['Python', 'def add(a, b) -> int:\n  return a + b'],
  ['Go', 'func (s *Server) Start() error {'],
  ['Java', 'public static void main(String[] args)'],
  ['Rust', 'fn main() {'],
  ['JSON', '{\n  "name": "x"'],
  ['YAML', 'services:\n  - web: yes'],
  ['SQL', 'Please run this:\nselect * from users'],
  ['SQL', 'SELECT name,\n  age\nFROM users'],
  ['Markdown', 'Run this:\n```js\nfunction add(a, b) {}\n```'],
  ['Text', '#!/bin/bash\n# Makes a backup\nfunction back_up() {'],
  ['Text', 'struct Point {\n  int x;\n};\nclass Shape : public Base {'],
  ['Text', '<?php\nfunction add($a, $b) {'],
  ['Text', '# Guide\n\n---\n\n- Note: read this\n\n---\n'],
  ['Text', 'Hi Ann,\nUpdate on the flat: select a room from the list.\nDrop me a line.'],
  ['Text', 'Dear all, I am writing because of the heating. '.repeat(13)],
  ['Text', `${'x'.repeat(2000)}\n<div>`],
])('recognises %s', (language, text) => {
  expect(guessPastedLanguage(text)).toBe(language);
});
