/**
 * The simplified Chinese maintenance notice. Its date and hours are part of the text, not
 * placeholders, so another maintenance window needs a new text.
 */
export const banner = {
  'banner.maintenance': '计划维护：3 月 20 日 2–4 AM（UTC）。云端模型可能短暂不可用。',
};
