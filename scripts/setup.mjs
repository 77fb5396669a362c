import './checkNode.mjs';
import { installNeeds } from './installNeeds.mjs';
import { StartError } from './startError.mjs';

try {
  await installNeeds(process.argv[2] === 'build' ? 'build' : 'tests');
} catch (error) {
  if (!(error instanceof StartError)) throw error;
  console.error(error.message);
  process.exit(1);
}
