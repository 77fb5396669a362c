import { attachmentKind } from '../../../common/attachmentKind';

/** Returns the files of a paste. Pasted images have no name of their own, so they are named after the time. */
export function pastedFiles(clipboard: DataTransfer, now: Date): File[] {
  const stamp = now.toISOString().replace(/[:.]/g, '-').slice(0, 19);
  return [...clipboard.items]
    .filter(({ kind }) => kind === 'file')
    .map((item) => {
      const file = item.getAsFile();
      if (!file || attachmentKind(item.type) !== 'image') return file;
      const extension = item.type.slice('image/'.length).replace('jpeg', 'jpg').replace('+xml', '');
      return new File([file], `pasted-${stamp}.${extension}`, { type: item.type });
    })
    .filter((file) => file !== null);
}
