/** Every conversation, newest first. */
export function AllThreadsPage(): React.ReactNode {
  throw new Error('AllThreadsPage is not built yet');
}
