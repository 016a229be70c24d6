/** Letters that are mostly about half as wide, or half again as wide, as others. */
const [narrow, wide] = [/[-.,:;'!|/()ijlftrI]/, /[mwA-Z@%]/];

/** From where to where a letter reaches, as shares of the word: in print with letters of one width, and in any other. */
export function placeInPrint(letters: string[], place: number): [number, number] {
  const usual = letters.map((letter) => (narrow.test(letter) ? 0.5 : wide.test(letter) ? 1.5 : 1));
  const total = usual.reduce((sum, one) => sum + one, 0);
  const before = usual.slice(0, place).reduce((sum, one) => sum + one, 0);
  return [
    Math.min(place / letters.length, before / total),
    Math.max((place + 1) / letters.length, (before + (usual[place] ?? 1)) / total),
  ];
}
