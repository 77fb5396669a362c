let answer: boolean | undefined;

/** Whether the page is drawn by hardware. Where the main processor does it, one blurred pane costs a tenth of a second. */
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
