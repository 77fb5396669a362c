/**
 * Korean maintenance notice; the day and the UTC hours are written into the sentence, so a
 * different maintenance window means editing this text.
 */
export const banner = {
  'banner.maintenance': '정기 점검: 3월 20일 오전 2~4시(UTC). 클라우드 모델을 잠시 사용하지 못할 수 있습니다.',
};
