import '../theme/global.css';
import { showLastTheme } from '../foundation/theme';
import { bootstrapRenderer, showStartFailure } from './bootstrapRenderer';

showLastTheme();
bootstrapRenderer().catch(showStartFailure);
