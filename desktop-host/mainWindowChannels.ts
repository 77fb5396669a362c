export type { AnswerMainWindow } from './hostChannels';
