import type { LocaleInfo } from '../common/locales';

interface TrayTexts {
  quickAsk: string;
  show: string;
  quit: string;
}

/** For these few texts the host loads no catalogue. */
export const TRAY_TEXTS: Record<LocaleInfo['code'], TrayTexts> = {
  en: { quickAsk: 'Quick Ask', show: 'Show Quorvanel', quit: 'Quit' },
  'zh-CN': { quickAsk: '快速提问', show: '显示 Quorvanel', quit: '退出' },
  'zh-TW': { quickAsk: '快速提問', show: '顯示 Quorvanel', quit: '結束' },
  ja: { quickAsk: 'クイック質問', show: 'Quorvanel を表示', quit: '終了' },
  ko: { quickAsk: '빠른 질문', show: 'Quorvanel 표시', quit: '종료' },
  ru: { quickAsk: 'Быстрый вопрос', show: 'Показать Quorvanel', quit: 'Выход' },
  fr: { quickAsk: 'Question rapide', show: 'Afficher Quorvanel', quit: 'Quitter' },
  de: { quickAsk: 'Schnellfrage', show: 'Quorvanel anzeigen', quit: 'Beenden' },
  es: { quickAsk: 'Pregunta rápida', show: 'Mostrar Quorvanel', quit: 'Salir' },
};
