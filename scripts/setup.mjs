import './checkNode.mjs';
import { installNeeds } from './installNeeds.mjs';

await installNeeds({ forTests: true });
