// Measures what one event of a streamed reply costs in the chat store. Run it with `node bench/chat.mjs`.
import { runInNode } from './runInNode.mjs';

await runInNode('bench/chat.ts');
