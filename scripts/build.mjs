import { buildChanged } from './buildChanged.mjs';

// Without names it builds everything.
const names = /** @type {import('./buildChanged.mjs').TargetName[]} */ (process.argv.slice(2));
await buildChanged(names.length > 0 ? names : ['pages', 'host', 'cloud']);
