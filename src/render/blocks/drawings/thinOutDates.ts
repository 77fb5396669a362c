/** The average width of a digit in the dates of a Gantt chart, and the space between two dates. */
const DIGIT_PX = 5.4;
const GAP_PX = 8;

/** Removes dates below a Gantt chart that would overlap, such as every second one. */
export function thinOutDates(svg: string): string {
  const { content } = Object.assign(document.createElement('template'), { innerHTML: svg });
  const dates = [...content.querySelectorAll('.tick > text')];
  const [first = 0, second = 0] = dates.map((date) => Number(date.getAttribute('x')));
  const width = Math.max(...dates.map(({ textContent }) => textContent.length)) * DIGIT_PX + GAP_PX;
  const shownEvery = second > first ? Math.ceil(width / (second - first)) : 1;
  for (const [index, date] of dates.entries()) if (index % shownEvery > 0) date.remove();
  return content.firstElementChild?.outerHTML ?? svg;
}
