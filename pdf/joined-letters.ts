/**
 * The forms of Arabic letters, and of the pairs that are written as one: alone, at the end of a word, at its start and within.
 * Those that never join the next letter have only the first two.
 */
const forms = new Map<string, string[]>();
for (let code = 0xfb50; code <= 0xfefc; code++) {
  const form = String.fromCharCode(code);
  const letter = form.normalize("NFKC");
  // The other pairs are only for ornament, and only Uighur joins "ى" to the next letter.
  const isUsed = /^\p{Script=Arabic}$/u.test(letter) ? !/[\ufbe8\ufbe9]/.test(form) : code >= 0xfef5;
  if (isUsed) forms.set(letter, [...(forms.get(letter) ?? []), form]);
}

/** Arabic letters in the forms that they have in their words, which PDFium doesn't find when it writes text. */
export function joinLetters(text: string): string {
  const letters = text.match(/ل[آأإا]|./gsu) ?? [];
  const formsFrom = (at: number, step: 1 | -1) => {
    let next = at + step;
    while (/^\p{M}/u.test(letters[next] ?? "")) next += step;
    return forms.get(letters[next] ?? "")?.length ?? 0;
  };
  return letters
    .map((letter, at) => {
      const own = forms.get(letter) ?? [];
      const isJoined = own.length > 1 && formsFrom(at, -1) === 4;
      const joinsNext = own.length === 4 && formsFrom(at, 1) > 1;
      return own[(isJoined ? 1 : 0) + (joinsNext ? 2 : 0)] ?? letter;
    })
    .join("");
}
