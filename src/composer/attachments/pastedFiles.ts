/** What browsers call a picture that was never a file, such as one from a page or from the screen. */
const NAMELESS_PICTURE = 'image.png';

/** The files of a paste. Pictures without a name of their own get one from the time. */
export function pastedFiles({ files }: DataTransfer, now: Date): File[] {
  const stamp = now.toISOString().replace(/[:.]/g, '-').slice(0, 19);
  return [...files].map((file) =>
    file.name === NAMELESS_PICTURE ? new File([file], `pasted-${stamp}.png`, { type: file.type }) : file,
  );
}
