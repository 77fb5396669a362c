import { expect, test } from 'vitest';
import { setLocale } from '../i18n/localeStore';
import { extractPdfText } from './extractPdfText';
import { detectSourceKind, extractProjectFileText, extractSourceText } from './extractSourceText';

test.each([
  ['notes.MD', '', 'markdown'],
  ['scan', 'application/pdf', 'pdf'],
  ['scan.PDF', 'application/octet-stream', 'pdf'],
  ['scan.pdf', 'application/x-pdf', 'pdf'],
  ['a.heic', 'image/heic', 'image'],
  ['data.json', 'application/json', null],
])('%s of type %j is of kind %s', (name, type, kind) => {
  expect(detectSourceKind(new File([], name, { type }))).toBe(kind);
});

test('projects also read code and data, and text is cut after 200,000 characters', async () => {
  const data = new File(['{"cheese":"€"}'], 'data.json');
  expect([await extractSourceText(data), await extractProjectFileText(data)]).toEqual(['', '{"cheese":"€"}']);
  const long = new File(['€'.repeat(900_000)], 'long.md');
  expect(await extractSourceText(long)).toBe('€'.repeat(200_000));
  expect(await extractProjectFileText(new File(['\0'], 'tool.exe'))).toBe('');
});

test.each([
  ['UTF-16', 'en', [0xff, 0xfe, 0xfc, 0, 0xac, 0x20], 'ü€'],
  ['a legacy encoding', 'de', [0x47, 0x72, 0xfc, 0xdf, 0x65], 'Grüße'],
  ['a legacy encoding', 'ja', [0x93, 0xfa, 0x96, 0x7b], '日本'],
])('a text file in %s is decoded (%s)', async (_what, locale, bytes, text) => {
  await setLocale(locale);
  expect(await extractSourceText(new File([new Uint8Array(bytes)], 'old.txt'))).toBe(text);
});

test('the text of a PDF contains all pages, and that of a broken PDF is empty', async () => {
  const pdf = new File([pdfOf(['Raclette  melts', 'Gruyere'])], 'cheese.pdf', { type: 'application/pdf' });
  expect(await extractSourceText(pdf)).toBe('Raclette melts\n\nGruyere');
  expect(await extractSourceText(new File(['no PDF'], 'broken.pdf'))).toBe('');
});

test('a PDF that only names its character table has text', async () => {
  const descriptor = '<< /Type /FontDescriptor /FontName /Song /Flags 6 /FontBBox [0 0 9 9] >>';
  const system = '<< /Registry (Adobe) /Ordering (GB1) /Supplement 2 >>';
  const glyphs = `<< /Type /Font /Subtype /CIDFontType0 /BaseFont /Song /CIDSystemInfo ${system} /FontDescriptor ${descriptor} >>`;
  const font = `<< /Type /Font /Subtype /Type0 /BaseFont /Song /Encoding /UniGB-UCS2-H /DescendantFonts [${glyphs}] >>`;
  expect(await extractSourceText(new File([pdfOf(['\x4f\x60\x59\x7d'], font)], 'hello.pdf'))).toBe('你好');
});

test('reading times out for a PDF whose drawings contain each other', async () => {
  // Each draws the next one ten times.
  const drawings = Array.from({ length: 12 }, (_, level) => {
    const drawing = level < 11 ? '/X Do '.repeat(10) : 'BT /F1 12 Tf (x) Tj ET';
    const next = level < 11 ? `/XObject << /X ${7 + level} 0 R >>` : '/Font << /F1 3 0 R >>';
    return `<< /Type /XObject /Subtype /Form /BBox [0 0 9 9] /Resources << ${next} >> /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`;
  });
  const file = new File([pdfOf(['x) Tj ET /X Do BT (x'], undefined, drawings)], 'bomb.pdf');
  await expect(extractPdfText(file, 200_000, 500)).rejects.toThrow('The document takes too long to read');
});

function pdfOf(
  pages: string[],
  font = '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
  drawings: string[] = [],
): string {
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, index) => `${4 + 2 * index} 0 R`).join(' ')}] >>`,
    font,
    ...pages.flatMap((text, index) => {
      const drawing = `BT /F1 12 Tf 20 20 Td (${text}) Tj ET`;
      return [
        `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 300 300] /Resources << /Font << /F1 3 0 R >> /XObject << /X 6 0 R >> >> /Contents ${5 + 2 * index} 0 R >>`,
        `<< /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`,
      ];
    }),
    ...drawings,
  ];
  let pdf = '%PDF-1.4\n';
  const offsets = objects.map((object, index) => {
    const offset = pdf.length;
    pdf += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(offset).padStart(10, '0')} 00000 n \n`;
  });
  const table = `xref\n0 ${offsets.length + 1}\n0000000000 65535 f \n${offsets.join('')}`;
  return `${pdf}${table}trailer\n<< /Size ${offsets.length + 1} /Root 1 0 R >>\nstartxref\n${pdf.length}\n%%EOF\n`;
}
