// Builds the pages into build/pages and the host into build/host.
import { build } from 'vite';

await build({ logLevel: 'warn' });
