import { type Box, findPrint, type Picture } from "#pdf";

/** Places that follow each other. A logo's lines are shorter. */
const minLine = 8;

/** The second is for the large letters of headings. A letterhead's logo has fewer places with print. */
const looks = [
  { scale: 1, minContrast: 75, minPlaces: 12 },
  { scale: 1 / 3, minContrast: 150, minPlaces: 4 },
];

/**
 * Whether a page shows more than a few words.
 * @param draw gives it with so many pixels for each point
 */
export const showsPrint = (draw: (scale: number) => Picture): boolean =>
  looks.some(({ scale, minContrast, minPlaces }) => {
    const { across, down } = findPrint(draw(scale), { minContrast, minEdges: 7 });
    return [across, down].some((places) => places.length >= minPlaces || longestLineOf(places) >= minLine);
  });

function longestLineOf(places: Box[]): number {
  const lengths: number[] = [];
  for (const { left, top, height } of places) {
    const before = places.map((other, index) =>
      other.left < left &&
      other.left + other.width > left &&
      other.top < top + height &&
      other.top + other.height > top
        ? (lengths[index] ?? 0)
        : 0,
    );
    lengths.push(1 + Math.max(0, ...before));
  }
  return Math.max(0, ...lengths);
}
