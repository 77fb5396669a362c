// Imported first: an older Node.js would fail later, with a cryptic error.
import { readFileSync } from 'node:fs';

const packageFile = new URL('../package.json', import.meta.url);
const needed = JSON.parse(readFileSync(packageFile, 'utf8')).engines.node.replace('>=', '');
const isNewEnough = process.versions.node.localeCompare(needed, 'en', { numeric: true }) >= 0;

if (!isNewEnough) {
  console.error(`Quorvanel needs Node.js ${needed} or newer, and this is ${process.versions.node}.`);
  console.error('Debian 13 brings one. For other systems it is at https://nodejs.org/en/download.');
  process.exit(1);
}
