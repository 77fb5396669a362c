const PAGE_WIDTH_PT = 595.28;
const PAGE_HEIGHT_PT = 841.89;

/** A PDF of A4 pages, each filled with a slice of the picture. */
export async function canvasToPdf(canvas: HTMLCanvasElement, quality = 0.92, background = '#ffffff'): Promise<Blob> {
  const sliceHeight = Math.max(1, Math.floor((PAGE_HEIGHT_PT * canvas.width) / PAGE_WIDTH_PT));
  const pageCount = Math.max(1, Math.ceil(canvas.height / sliceHeight));
  const file = new PdfFile();
  const pages: number[] = [];
  for (let page = 0; page < pageCount; page++) {
    const jpeg = await encodeSlice(canvas, page * sliceHeight, sliceHeight, quality, background);
    const [image, content, pageObject] = [3 + 3 * page, 4 + 3 * page, 5 + 3 * page];
    file.addStream(
      image,
      `/Type /XObject /Subtype /Image /Width ${canvas.width} /Height ${sliceHeight} ` +
        '/ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter /DCTDecode ',
      jpeg,
    );
    const drawing = `q ${PAGE_WIDTH_PT} 0 0 ${PAGE_HEIGHT_PT} 0 0 cm /Img${page} Do Q`;
    file.addStream(content, '', new TextEncoder().encode(drawing));
    file.addObject(
      pageObject,
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${PAGE_WIDTH_PT} ${PAGE_HEIGHT_PT}] /Contents ${content} 0 R ` +
        `/Resources << /XObject << /Img${page} ${image} 0 R >> >> >>`,
    );
    pages.push(pageObject);
  }
  file.addObject(1, '<< /Type /Catalog /Pages 2 0 R >>');
  file.addObject(2, `<< /Type /Pages /Kids [${pages.map((page) => `${page} 0 R`).join(' ')}] /Count ${pageCount} >>`);
  return file.end();
}

async function encodeSlice(
  source: HTMLCanvasElement,
  top: number,
  sliceHeight: number,
  quality: number,
  background: string,
): Promise<Uint8Array<ArrayBuffer>> {
  const slice = document.createElement('canvas');
  slice.width = source.width;
  slice.height = sliceHeight;
  const context = slice.getContext('2d');
  if (!context) throw new Error('canvas-to-pdf: 2d context unavailable');
  context.fillStyle = background;
  context.fillRect(0, 0, slice.width, slice.height);
  const height = Math.min(sliceHeight, source.height - top);
  context.drawImage(source, 0, top, source.width, height, 0, 0, source.width, height);
  const jpeg = await new Promise<Blob | null>((resolve) => slice.toBlob(resolve, 'image/jpeg', quality));
  if (!jpeg) throw new Error(`canvas-to-pdf: a page of ${slice.width} × ${slice.height} pixels could not be encoded`);
  return new Uint8Array(await jpeg.arrayBuffer());
}

/** Writes numbered objects one after the other, and at the end the table of where each begins. */
class PdfFile {
  private readonly parts: Uint8Array<ArrayBuffer>[] = [];
  private readonly offsets: number[] = [];
  private size = 0;

  constructor() {
    this.line('%PDF-1.4');
    // Bytes beyond ASCII tell other programs that this is no text.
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
