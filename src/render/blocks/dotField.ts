/**
 * Animates a grid of dots on a canvas, in the canvas's own text colour, until the returned
 * function is called. Each frame computes where the spots are at that time, and the light they
 * cast on a dot becomes its opacity. Size and colour are kept in `field`; the observers that
 * update it also request a frame. At most one frame is pending at a time. With reduced motion
 * there is no loop, and a still picture is drawn again only after a change.
 */
const FRAME_MS = 1000 / 30;
/**
 * Counted in device pixels, so denser screens get a finer grid: at a scale of 2, the pitch is 6
 * CSS pixels.
 */
const PITCH_DEVICE_PX = 12;
const FAINTEST_DOT = 0.03;

/** Positions and radii are fractions of the field's width and height. */
interface Spot {
  x: number;
  y: number;
  radius: number;
  /**
   * The light that the spot gives at its centre. It may exceed 1, as `lightAt` limits the sum.
   */
  weight: number;
}

/** Draws a grid of dots that brightens under two drifting spots of light. Returns a function that stops it. */
export function startDotField(canvas: HTMLCanvasElement): () => void {
  const context = canvas.getContext('2d');
  if (!context) return () => {};
  const spotsAt = createSpots();
  // Cached, because reading these values in every frame would force a layout of the page.
  let field = { width: 0, height: 0, color: getComputedStyle(canvas).color };
  const reducedMotion = matchMedia('(prefers-reduced-motion: reduce)');
  let frame = 0;
  let startTime: number | undefined;
  let lastFrameTime = Number.NEGATIVE_INFINITY;

  function draw(time: number) {
    // Marks that no frame is pending. Otherwise `requestFrame` would do nothing, and the animation
    // would end after one frame.
    frame = 0;
    // Without a size the loop ends here. The size observer starts it again.
    if (!context || field.width === 0 || field.height === 0) return;
    // On a 120 Hz screen, about three of four calls only request the next one. Reduced motion
    // skips this check, because no later frame would make up for a dropped one.
    if (!reducedMotion.matches && time - lastFrameTime < FRAME_MS) return requestFrame();
    lastFrameTime = time;
    startTime ??= time;
    drawDots(context, field, spotsAt(time - startTime));
    if (!reducedMotion.matches) requestFrame();
  }
  function requestFrame() {
    if (!frame) frame = requestAnimationFrame(draw);
  }

  // An observer also reports once after `observe`. That first call supplies the size and starts
  // the animation.
  const sizeObserver = new ResizeObserver(() => {
    field = { ...field, width: canvas.clientWidth, height: canvas.clientHeight };
    requestFrame();
  });
  sizeObserver.observe(canvas);
  const themeObserver = new MutationObserver(() => {
    field = { ...field, color: getComputedStyle(canvas).color };
    requestFrame();
  });
  themeObserver.observe(document.documentElement, { attributeFilter: ['data-theme'] });
  reducedMotion.addEventListener('change', requestFrame);

  return () => {
    // A pending frame would request the next one and keep the loop alive.
    cancelAnimationFrame(frame);
    sizeObserver.disconnect();
    themeObserver.disconnect();
    reducedMotion.removeEventListener('change', requestFrame);
  };
}

interface Field {
  /** In CSS pixels. */
  width: number;
  height: number;
  color: string;
}

function drawDots(context: CanvasRenderingContext2D, { width, height, color }: Field, spots: Spot[]): void {
  const { canvas } = context;
  const scale = Math.max(1, devicePixelRatio);
  const deviceWidth = Math.floor(width * scale);
  const deviceHeight = Math.floor(height * scale);
  // Setting a size, even the same one, makes the browser allocate the canvas again.
  if (canvas.width !== deviceWidth) canvas.width = deviceWidth;
  if (canvas.height !== deviceHeight) canvas.height = deviceHeight;

  // The grid is centred. A width of 100 at a scale of 2 gives a pitch of 6, 16 columns and a left
  // margin of (100 - 15 * 6) / 2 = 5.
  const pitch = Math.max(1, PITCH_DEVICE_PX / scale);
  const dotRadius = Math.max(0.55, pitch * 0.08);
  const columns = Math.max(1, Math.floor(width / pitch));
  const rows = Math.max(1, Math.floor(height / pitch));
  const left = (width - (columns - 1) * pitch) / 2;
  const top = (height - (rows - 1) * pitch) / 2;

  // Needed in each frame, since a change of the canvas size resets the transform. From here on,
  // coordinates are CSS pixels.
  context.setTransform(scale, 0, 0, scale, 0, 0);
  context.clearRect(0, 0, width, height);
  context.fillStyle = color;
  for (let row = 0; row < rows; row += 1) {
    // A single row counts as the middle; the division would be 0 / 0.
    const y = rows === 1 ? 0.5 : row / (rows - 1);
    for (let column = 0; column < columns; column += 1) {
      const x = columns === 1 ? 0.5 : column / (columns - 1);
      const intensity = lightAt(x, y, spots);
      if (intensity <= FAINTEST_DOT) continue;
      context.globalAlpha = intensity;
      context.beginPath();
      context.arc(left + column * pitch, top + row * pitch, dotRadius, 0, 2 * Math.PI);
      context.fill();
    }
  }
}

function lightAt(x: number, y: number, spots: Spot[]): number {
  let light = 0;
  for (const spot of spots) {
    // The light falls to 0 at the spot's radius. Halfway there, a weight of 1.2 adds 0.6, which
    // the exponent below dims to about 0.55.
    light += (1 - smoothstep(Math.hypot(x - spot.x, y - spot.y) / spot.radius)) * spot.weight;
  }
  return Math.min(1, light) ** 1.18;
}

/**
 * Creates two spots that drift between opposite corners. Their paths are random, so that no two placeholders look the
 * same.
 */
function createSpots(): (timeMs: number) => Spot[] {
  const nearStart = () => random(0.1, 0.32);
  const nearEnd = () => random(0.68, 0.9);
  const first = {
    x: wave(4500, nearStart(), nearEnd(), easeInOutCubic),
    y: wave(6330, nearStart(), nearEnd(), smoothstep),
    radius: wave(3600, random(0.42, 0.52), random(0.62, 0.75), smoothstep),
  };
  // Starts where the first spot ends. Each coordinate has its own period and phase, so a spot
  // doesn't just repeat one straight line.
  const second = {
    x: wave(5600, nearEnd(), nearStart(), easeInOutCubic),
    y: wave(5750, nearEnd(), nearStart(), smoothstep),
    radius: wave(2400, random(0.5, 0.62), random(0.74, 0.9), smoothstep),
  };
  return (time) => [
    { x: first.x(time), y: first.y(time), radius: 0.78 * first.radius(time), weight: 1.2 },
    { x: second.x(time), y: second.y(time), radius: 0.78 * second.radius(time), weight: 0.82 },
  ];
}

/** Returns a function that moves back and forth between two values over time. */
function wave(basePeriodMs: number, from: number, to: number, ease: (part: number) => number) {
  const periodMs = basePeriodMs * 1.2 * random(1, 1.35);
  const phase = Math.random();
  return (timeMs: number) => {
    // Runs from 0 to 1 once per period. The first half leads to `to` and the second back, so 0.25
    // and 0.75 give the same value and the restart doesn't jump.
    const part = (timeMs / periodMs + phase) % 1;
    return from + (to - from) * ease(part <= 0.5 ? 2 * part : 2 - 2 * part);
  };
}

function smoothstep(value: number): number {
  // Distances beyond a spot's radius exceed 1. Without the limit, the curve would turn back and
  // give wrong light.
  const part = Math.min(1, Math.max(0, value));
  return part * part * (3 - 2 * part);
}

function easeInOutCubic(part: number): number {
  // Doesn't limit its input, so `part` must lie between 0 and 1, as `wave` ensures.
  return part < 0.5 ? 4 * part ** 3 : 1 - (2 - 2 * part) ** 3 / 2;
}

function random(from: number, to: number): number {
  return from + Math.random() * (to - from);
}
