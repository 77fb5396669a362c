import type { LocaleInfo } from '../common/locales';

export interface HostTexts {
  quickAsk: string;
  show: string;
  quit: string;
  saveAs: string;
  saveElsewhere: string;
}

/** The host has so few texts that it doesn't load the catalogues. */
export const HOST_TEXTS: Record<LocaleInfo['code'], HostTexts> = {
  en: {
    quickAsk: 'Quick Ask',
    show: 'Show Quorvanel',
    quit: 'Quit',
    saveAs: 'Save As',
    saveElsewhere: 'It could not be saved there. Choose another place.',
  },
  'zh-CN': {
    quickAsk: '快速提问',
    show: '显示 Quorvanel',
    quit: '退出',
    saveAs: '另存为',
    saveElsewhere: '无法保存到该位置，请选择其他位置。',
  },
  'zh-TW': {
    quickAsk: '快速提問',
    show: '顯示 Quorvanel',
    quit: '結束',
    saveAs: '另存新檔',
    saveElsewhere: '無法儲存到該位置，請選擇其他位置。',
  },
  ja: {
    quickAsk: 'クイック質問',
    show: 'Quorvanel を表示',
    quit: '終了',
    saveAs: '名前を付けて保存',
    saveElsewhere: 'そこには保存できませんでした。別の場所を選んでください。',
  },
  ko: {
    quickAsk: '빠른 질문',
    show: 'Quorvanel 표시',
    quit: '종료',
    saveAs: '다른 이름으로 저장',
    saveElsewhere: '그 위치에 저장할 수 없습니다. 다른 위치를 선택하세요.',
  },
  ru: {
    quickAsk: 'Быстрый вопрос',
    show: 'Показать Quorvanel',
    quit: 'Выход',
    saveAs: 'Сохранить как',
    saveElsewhere: 'Не удалось сохранить в этом месте. Выберите другое.',
  },
  fr: {
    quickAsk: 'Question rapide',
    show: 'Afficher Quorvanel',
    quit: 'Quitter',
    saveAs: 'Enregistrer sous',
    saveElsewhere: 'Impossible d’enregistrer à cet endroit. Choisissez-en un autre.',
  },
  de: {
    quickAsk: 'Schnellfrage',
    show: 'Quorvanel anzeigen',
    quit: 'Beenden',
    saveAs: 'Speichern unter',
    saveElsewhere: 'Dort lässt sich nicht speichern. Wähle einen anderen Ort.',
  },
  es: {
    quickAsk: 'Pregunta rápida',
    show: 'Mostrar Quorvanel',
    quit: 'Salir',
    saveAs: 'Guardar como',
    saveElsewhere: 'No se pudo guardar ahí. Elige otro lugar.',
  },
};
