let answer: boolean | undefined;

/**
 * Whether the page is rendered by a graphics processor. Without one, a blurred layer takes a tenth of a second per
 * frame.
 */
export function hasGraphicsProcessor(): boolean {
  answer ??= !/^$|swiftshader|llvmpipe|software|basic render/i.test(readRendererName());
  return answer;
}

function readRendererName(): string {
  const context = document.createElement('canvas').getContext('webgl');
  const info = context?.getExtension('WEBGL_debug_renderer_info');
  const name = context && info ? String(context.getParameter(info.UNMASKED_RENDERER_WEBGL)) : '';
  context?.getExtension('WEBGL_lose_context')?.loseContext();
  return name;
}
