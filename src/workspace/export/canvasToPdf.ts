const PDF_PAGE_WIDTH_PT = 595.28;
const PDF_PAGE_HEIGHT_PT = 841.89;
/**
 * The margin above and below a page break, relative to the page's width. The image itself contains the other margins.
 */
const MARGIN = 0.055;
/** The part of a page that may stay empty so that no line of text is cut in two. */
const LONGEST_GAP = 0.25;
/**
 * The least height of the image's part on the last page, relative to the page's width. Otherwise that page could
 * contain only the footer of the export.
 */
const SHORTEST_END = 0.25;
const GAP_ROWS = 8;
/**
 * The most that a page may begin with of the gap where the page above it ended. No page ends in it again: below a line
 * or two, a figure can need the whole next page.
 */
const REST_OF_GAP = 2 * GAP_ROWS;
/**
 * A page preferably ends in this part of the searched rows, nearest to its bottom: at the lowest gap, or at another one
 * that is `WIDER` times as high.
 */
const NEAR_SHARE = 0.4;
const WIDER = 1.5;
/** Colour changes in a row that crosses the left and right edge of a box, each of them softened on both sides. */
const EDGE_CHANGES = 8;

/** A part of the image, in its pixels from the top. */
export interface ImageSpan {
  top: number;
  bottom: number;
}

/**
 * Returns a PDF of A4 pages, each with a slice of the image that ends between two lines. No page ends within one of the
 * `figures`, unless it is higher than a page.
 */
export async function canvasToPdf(
  canvas: HTMLCanvasElement,
  quality = 0.92,
  background = '#ffffff',
  figures: readonly ImageSpan[] = [],
): Promise<Blob> {
  const sliceHeight = Math.max(1, Math.floor((PDF_PAGE_HEIGHT_PT * canvas.width) / PDF_PAGE_WIDTH_PT));
  const margin = Math.round(canvas.width * MARGIN);
  const cuts = findCuts(canvas, sliceHeight, margin, figures);
  const pageCount = cuts.length;
  const file = new PdfFile();
  const pages: number[] = [];
  for (const [page, end] of cuts.entries()) {
    const jpeg = await encodeSlice(canvas, { top: cuts[page - 1] ?? 0, end, sliceHeight, margin, quality, background });
    const [image, content, pageObject] = [3 + 3 * page, 4 + 3 * page, 5 + 3 * page];
    file.addStream(
      image,
      `/Type /XObject /Subtype /Image /Width ${canvas.width} /Height ${sliceHeight} ` +
        '/ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter /DCTDecode ',
      jpeg,
    );
    const drawing = `q ${PDF_PAGE_WIDTH_PT} 0 0 ${PDF_PAGE_HEIGHT_PT} 0 0 cm /Img${page} Do Q`;
    file.addStream(content, '', new TextEncoder().encode(drawing));
    file.addObject(
      pageObject,
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${PDF_PAGE_WIDTH_PT} ${PDF_PAGE_HEIGHT_PT}] /Contents ${content} 0 R ` +
        `/Resources << /XObject << /Img${page} ${image} 0 R >> >> >>`,
    );
    pages.push(pageObject);
  }
  file.addObject(1, '<< /Type /Catalog /Pages 2 0 R >>');
  file.addObject(2, `<< /Type /Pages /Kids [${pages.map((page) => `${page} 0 R`).join(' ')}] /Count ${pageCount} >>`);
  return file.end();
}

/** Returns the row at which each page ends, from top to bottom. */
function findCuts(
  canvas: HTMLCanvasElement,
  sliceHeight: number,
  margin: number,
  figures: readonly ImageSpan[],
): number[] {
  const cuts: number[] = [];
  const longest = sliceHeight - 2 * margin - REST_OF_GAP;
  const wholeFigures = figures.filter(({ top, bottom }) => bottom - top <= longest);
  let end = sliceHeight;
  while (end < canvas.height) {
    const page = { top: cuts.at(-1) ?? 0, bottom: end - margin };
    const cut = findCut(canvas, page, Math.floor(sliceHeight * LONGEST_GAP), wholeFigures);
    cuts.push(cut);
    end = cut + sliceHeight - margin;
  }
  return [...cuts, canvas.height];
}

function findCut(
  canvas: HTMLCanvasElement,
  page: ImageSpan,
  searchedRows: number,
  figures: readonly ImageSpan[],
): number {
  const cut = findGapAbove(canvas, page, searchedRows, figures);
  const latest = canvas.height - Math.round(canvas.width * SHORTEST_END);
  if (cut <= latest) return cut;
  const earlier = findGapAbove(canvas, { top: page.top, bottom: latest }, searchedRows, figures);
  // Without a gap, it would go through a picture. A figure can fill the whole page above its end.
  return earlier < latest && earlier > page.top + searchedRows ? earlier : cut;
}

/**
 * Returns a row of the page between two paragraphs or lines, if necessary inside a box, but never inside a figure.
 * Without one, as in a photo, returns the last row.
 */
function findGapAbove(
  canvas: HTMLCanvasElement,
  page: ImageSpan,
  searchedRows: number,
  figures: readonly ImageSpan[],
): number {
  const figureAt = (row: number) => figures.find(({ top, bottom }) => top < row && row < bottom);
  const end = figureAt(page.bottom)?.top ?? page.bottom;
  const start = Math.max(end - searchedRows, page.top + REST_OF_GAP);
  if (start >= end) return page.bottom;
  const context = canvas.getContext('2d');
  if (!context) throw new Error('canvas-to-pdf: 2d context unavailable');
  const { data } = context.getImageData(0, start, canvas.width, end - start);
  const rows = Array.from({ length: end - start }, (_, row) =>
    figureAt(start + row)
      ? Number.POSITIVE_INFINITY
      : countChanges(new Uint32Array(data.buffer, row * canvas.width * 4, canvas.width)),
  );
  const nearRows = Math.round(searchedRows * NEAR_SHARE);
  const [lowest, ...others] = findGaps(rows.slice(-nearRows), 0);
  // Headings and the names of authors are nearer to the text below them, so the higher gap is the one above them.
  const wider = others.filter(({ height }) => lowest && height > lowest.height * WIDER);
  const gap = wider.sort((a, b) => b.height - a.height)[0] ?? lowest ?? findGaps(rows, EDGE_CHANGES)[0];
  // Not at the gap's edge, because the tip of a capital letter hardly changes the colour of its row.
  return gap ? end - gap.toEnd - Math.round(Math.min(gap.height / 2, REST_OF_GAP)) : end;
}

/** Returns gaps between lines from the bottom up: consecutive rows with at most `mostChanges` changes of colour. */
function findGaps(changesOfRows: readonly number[], mostChanges: number): { toEnd: number; height: number }[] {
  const gaps = [];
  let height = 0;
  for (let toEnd = 0; toEnd <= changesOfRows.length; toEnd++) {
    const changes = changesOfRows.at(-1 - toEnd) ?? Number.POSITIVE_INFINITY;
    if (changes <= mostChanges) height += 1;
    else {
      if (height >= GAP_ROWS) gaps.push({ toEnd: toEnd - height, height });
      height = 0;
    }
  }
  return gaps;
}

/**
 * Counts the colour changes along a row, but stops above `EDGE_CHANGES`: text has more of them than the edges of a box.
 */
function countChanges(row: Uint32Array): number {
  let changes = 0;
  for (let x = 1; x < row.length && changes <= EDGE_CHANGES; x++) if (row[x] !== row[x - 1]) changes++;
  return changes;
}

interface Slice {
  top: number;
  end: number;
  sliceHeight: number;
  margin: number;
  quality: number;
  background: string;
}

async function encodeSlice(
  source: HTMLCanvasElement,
  { top, end, sliceHeight, margin, quality, background }: Slice,
): Promise<Uint8Array<ArrayBuffer>> {
  const slice = document.createElement('canvas');
  slice.width = source.width;
  slice.height = sliceHeight;
  const context = slice.getContext('2d');
  if (!context) throw new Error('canvas-to-pdf: 2d context unavailable');
  context.fillStyle = background;
  context.fillRect(0, 0, slice.width, slice.height);
  const height = end - top;
  context.drawImage(source, 0, top, source.width, height, 0, top > 0 ? margin : 0, source.width, height);
  const jpeg = await new Promise<Blob | null>((resolve) => slice.toBlob(resolve, 'image/jpeg', quality));
  if (!jpeg) throw new Error(`canvas-to-pdf: a page of ${slice.width} × ${slice.height} pixels could not be encoded`);
  return new Uint8Array(await jpeg.arrayBuffer());
}

/** Writes numbered objects one after the other, and at the end a table with their positions. */
class PdfFile {
  private readonly parts: Uint8Array<ArrayBuffer>[] = [];
  private readonly offsets: number[] = [];
  private size = 0;

  constructor() {
    this.line('%PDF-1.4');
    // Bytes beyond ASCII show other programs that the file is binary.
    this.add(Uint8Array.of(0x25, 0xe2, 0xe3, 0xcf, 0xd3, 0x0a));
  }

  addObject(id: number, body: string): void {
    this.begin(id);
    this.line(body);
    this.line('endobj');
  }

  addStream(id: number, attributes: string, data: Uint8Array<ArrayBuffer>): void {
    this.begin(id);
    this.line(`<< ${attributes}/Length ${data.length} >>`);
    this.line('stream');
    this.add(data);
    this.line('\nendstream');
    this.line('endobj');
  }

  end(): Blob {
    const tableOffset = this.size;
    const objectCount = this.offsets.length;
    this.line('xref');
    this.line(`0 ${objectCount}`);
    this.line('0000000000 65535 f ');
    for (const offset of this.offsets.slice(1)) this.line(`${String(offset).padStart(10, '0')} 00000 n `);
    this.line('trailer');
    this.line(`<< /Size ${objectCount} /Root 1 0 R >>`);
    this.line('startxref');
    this.line(String(tableOffset));
    this.line('%%EOF');
    return new Blob(this.parts, { type: 'application/pdf' });
  }

  private begin(id: number): void {
    this.offsets[id] = this.size;
    this.line(`${id} 0 obj`);
  }

  private line(text: string): void {
    this.add(new TextEncoder().encode(`${text}\n`));
  }

  private add(bytes: Uint8Array<ArrayBuffer>): void {
    this.parts.push(bytes);
    this.size += bytes.length;
  }
}
