import { plainName } from '../../../common/plainName';

/** Saves data as a file, with the browser's own download. */
export function downloadFile(data: BlobPart, fileName: string, mimeType: string): void {
  const url = URL.createObjectURL(new Blob([data], { type: mimeType }));
  const link = document.createElement('a');
  link.href = url;
  link.download = plainName(fileName);
  link.click();
  URL.revokeObjectURL(url);
}
