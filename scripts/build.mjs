import { buildChanged } from './buildChanged.mjs';

await buildChanged(['pages', 'host', 'cloud']);
