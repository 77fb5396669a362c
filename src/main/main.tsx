import '../theme/global.css';
import { bootstrapRenderer, showStartFailure } from './bootstrapRenderer';
import { registerSync } from './registerSync';

registerSync();
bootstrapRenderer().catch(showStartFailure);
