import axe from 'axe-core';

/** For browser tests: returns what axe-core finds wrong with the page in its current state. Expect an empty list. */
export async function accessibilityFaults(context: axe.ElementContext = document): Promise<string[]> {
  // Waits until nothing fades in, because the contrast is too low until then. Waits at least one frame: on a busy
  // machine a fade may not have started yet. Doesn't await `finished`, which never settles if the element leaves the
  // page.
  do await new Promise(requestAnimationFrame);
  while (document.getAnimations().some(isFading));

  // Menus, tooltips and toasts are at the end of the document, outside all landmarks.
  const { violations } = await axe.run(context, { rules: { region: { enabled: false } } });
  return violations.flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.html}\n${node.failureSummary}`));
}

function isFading({ effect, playState, timeline }: Animation): boolean {
  const isEndless = effect?.getComputedTiming().iterations !== 1;
  return playState === 'running' && timeline === document.timeline && !isEndless;
}
