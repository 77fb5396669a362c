/**
 * Japanese maintenance notice; its time window is literal text in UTC, without placeholders.
 */
export const banner = {
  'banner.maintenance':
    'スケジュール メンテナンス：3月20日（UTC）2～4時。クラウドモデルが一時的に利用できない可能性があります。',
};
