/** The hues of charts, in the order in which they are used. */
const HUES = ['chat', 'fast', 'code', 'image', 'vision', 'reasoning'];
/** The number of colours that the renderer expects in a palette. */
const PALETTE_SIZE = 12;

/**
 * `renderDiagram` spreads this into the renderer's configuration. `base` is the theme of Mermaid
 * that is made to be changed by variables.
 */
export interface DiagramLook {
  theme: 'base';
  fontFamily: string;
  themeVariables: Record<string, string | boolean | Record<string, string>>;
}

/** Returns the settings that draw diagrams in the colours and the font of this element. */
export function diagramLook(element: Element): DiagramLook {
  // The values are those of the current theme, so a diagram has to be drawn again with a new look
  // after a switch.
  const style = getComputedStyle(element);
  const read = (name: string) => style.getPropertyValue(`--${name}`).trim();
  const [page, paper, ink, line] = [
    read('bg-primary'),
    read('bg-secondary'),
    read('text-primary'),
    read('text-tertiary'),
  ];
  // There are half as many hues as colours, so entries 0 and 6 are equal. From `#ffffff` to
  // `#000000`, `fill` would be `#e0e0e0` (255 - 0.12 × 255 ≈ 224) and `mark` `#666666`. Both
  // variables of a hue must be written as `#rrggbb`, or `mix` can't read them.
  const palette = Array.from({ length: PALETTE_SIZE }, (_, index) => {
    const hue = `capability-${HUES[index % HUES.length]}`;
    const [light, strong] = [read(`${hue}-bg`), read(`${hue}-fg`)];
    return { fill: mix(light, strong, 0.12), mark: mix(light, strong, 0.6), text: strong };
  });
  // Spreads one part of the palette over numbered names: `cScale0` to `cScale11`, or `pie1` to
  // `pie12` if `first` is 1.
  const numbered = (name: string, part: 'fill' | 'mark' | 'text', first = 0) =>
    Object.fromEntries(palette.map((colours, index) => [`${name}${index + first}`, colours[part]]));

  // The order matters where names repeat: `cScaleLabel11` has to follow the numbered labels, or
  // the palette would overwrite it.
  return {
    theme: 'base',
    fontFamily: read('font-sans'),
    themeVariables: {
      darkMode: style.colorScheme === 'dark',
      background: page,
      primaryColor: paper,
      secondaryColor: read('bg-tertiary'),
      tertiaryColor: page,
      mainBkg: paper,
      clusterBkg: page,
      edgeLabelBackground: read('bg-raised'),
      rowOdd: page,
      rowEven: paper,
      ...allAs(ink, 'textColor titleColor nodeTextColor primaryTextColor secondaryTextColor tertiaryTextColor'),
      ...allAs(line, 'lineColor arrowheadColor nodeBorder clusterBorder pieStrokeColor pieOuterStrokeColor'),
      ...allAs(line, 'primaryBorderColor secondaryBorderColor tertiaryBorderColor'),
      noteBkgColor: read('brand-soft'),
      noteBorderColor: read('border-primary'),
      noteTextColor: ink,
      critBkgColor: read('bg-danger'),
      critBorderColor: read('text-danger'),
      doneTaskBkgColor: read('bg-tertiary'),
      sectionBkgColor: read('bg-tertiary'),
      altSectionBkgColor: page,
      gridColor: read('border-tertiary'),
      ...numbered('cScale', 'fill'),
      ...numbered('cScaleLabel', 'text'),
      cScaleLabel11: line, // also draws the axis of a timeline
      ...numbered('cScalePeer', 'mark'),
      ...numbered('cScaleInv', 'mark'),
      ...numbered('pie', 'fill', 1),
      ...numbered('git', 'text'),
      ...numbered('gitInv', 'mark'),
      ...numbered('gitBranchLabel', 'fill'),
      ...numbered('fillType', 'fill'),
      ...numbered('actor', 'mark'),
      packet: {
        blockFillColor: paper,
        blockStrokeColor: line,
        ...allAs(ink, 'labelColor startByteColor endByteColor'),
      },
      radar: { axisColor: line, graticuleColor: read('bg-tertiary') },
      xyChart: { plotColorPalette: palette.map(({ mark }) => mark).join() },
    },
  };
}

/**
 * The names are separated by single spaces. `allAs(ink, 'labelColor endByteColor')` gives both
 * keys the value of `ink`.
 */
function allAs(colour: string, names: string): Record<string, string> {
  return Object.fromEntries(names.split(' ').map((name) => [name, colour]));
}

/** Mixes two colours that are written as `#rrggbb`. */
function mix(from: string, to: string, share: number): string {
  // Red, green and blue start at these positions, after the `#`.
  const channels = [1, 3, 5].map((start) => {
    const [a = 0, b = 0] = [from, to].map((colour) => Number.parseInt(colour.slice(start, start + 2), 16));
    return Math.round(a + (b - a) * share);
  });
  // Padding keeps two digits per channel: 5 becomes `05`. Without it, the colour would be too
  // short.
  return `#${channels.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`;
}
