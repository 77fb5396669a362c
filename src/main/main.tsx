import '../theme/global.css';
import { bootstrapRenderer, showStartFailure } from './bootstrapRenderer';
import { registerAccountServices } from './registerAccountServices';

registerAccountServices();
bootstrapRenderer().catch(showStartFailure);
