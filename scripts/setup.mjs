import './checkNode.mjs';
import { installNeeds } from './installNeeds.mjs';
import { StartError } from './startError.mjs';

try {
  await installNeeds({ forTests: !process.argv.includes('--for-app') });
} catch (error) {
  if (!(error instanceof StartError)) throw error;
  console.error(error.message);
  process.exit(1);
}
