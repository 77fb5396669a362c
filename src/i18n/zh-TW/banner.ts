/**
 * The traditional Chinese maintenance notice, with its date and hours fixed in the text.
 */
export const banner = {
  'banner.maintenance': '定期維護：3 月 20 日 2–4 AM（UTC）。雲端模型可能暫時無法使用。',
};
