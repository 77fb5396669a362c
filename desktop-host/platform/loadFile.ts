/** Reads a file as a web response, with the content type that belongs to its extension. Rejects when it can't be read. */
export function loadFile(_path: string): Promise<Response> {
  throw new Error('loadFile is not built yet');
}
