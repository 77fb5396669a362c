import '../theme/global.css';
import { startAppSettings } from '../foundation/appSettingsStore';
import { bootstrapRenderer, showStartFailure } from './bootstrapRenderer';
import { registerAccountServices } from './registerAccountServices';

startAppSettings();
registerAccountServices();
bootstrapRenderer().catch(showStartFailure);
