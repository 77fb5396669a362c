import axe from 'axe-core';

/** For browser tests: what axe-core finds wrong with the page as it stands. Expect an empty list. */
export async function accessibilityFaults(context: axe.ElementContext = document): Promise<string[]> {
  // A surface that is still fading in has not reached its contrast yet. On a busy machine it may only be about to start.
  // Nobody waits for a fade itself: it never ends when its element leaves the page.
  do await new Promise(requestAnimationFrame);
  while (document.getAnimations().some(isFading));

  // Menus, tips and toasts stand at the end of the document, where no landmark is around them.
  const { violations } = await axe.run(context, { rules: { region: { enabled: false } } });
  return violations.flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.html}\n${node.failureSummary}`));
}

function isFading({ effect, playState, timeline }: Animation): boolean {
  const isEndless = effect?.getComputedTiming().iterations !== 1;
  return playState === 'running' && timeline === document.timeline && !isEndless;
}
