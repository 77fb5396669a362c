import { countCodePoints, ImWireProtocolError } from '../wire/wireRules';

export const imPath = (...parts: string[]) => joinPath('/v1/im', parts);
export const conversationPath = (id: string, ...parts: string[]) => imPath('conversations', id, ...parts);
export const agentPath = (...parts: string[]) => joinPath('/v1/agents', parts);

function joinPath(base: string, parts: string[]): string {
  return [base, ...parts.map(encodeURIComponent)].join('/');
}

export function assertPathId(id: string, name: string): void {
  const length = countCodePoints(id);
  if (length < 1 || length > 64) throw new ImWireProtocolError(name, 'expected an id from 1 to 64 code points');
}
