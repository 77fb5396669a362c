/**
 * Korean texts for saved memories: whether one was learned from a conversation or added by hand,
 * and a deletion dialog saying that chats will no longer use it.
 */
export const harrowFin = {
  'harrow_fin.source.auto': '대화에서 학습함',
  'harrow_fin.source.manual': '직접 추가함',
  'harrow_fin.delete_confirm_title': '이 메모리를 삭제할까요?',
  'harrow_fin.delete_confirm_body': 'Zibbo가 더 이상 채팅에서 이 내용을 사용하지 않습니다.',
  'harrow_fin.delete_confirm_action': '삭제',
  'harrow_fin.delete_tooltip': '제거',
};
