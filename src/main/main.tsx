import '../theme/global.css';
import { bootstrapRenderer, showStartFailure } from './bootstrapRenderer';

bootstrapRenderer().catch(showStartFailure);
