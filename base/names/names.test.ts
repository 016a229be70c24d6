import { expect, test } from "vitest";
import { asciiLetters, textMatcher } from "./index.ts";

test("letters of other alphabets keep their sound, or stay", () => {
  const names = ["Straßenschäden", "Østerbro Łódź", "Wa\u0308hrung", "İzmir ısı", "Þór", "概要 2"];
  expect(names.map(asciiLetters)).toEqual([
    ..."strassenschaden,osterbro lodz,wahrung,izmir isi,thor,概要 2".split(","),
  ]);
});

test("a text is found in whatever way its letters are stored", () => {
  expect(textMatcher("SCHÄDEN")("Scha\u0308den 2031.txt")).toBe(true);
  expect(textMatcher("Scha\u0308den")("Schaden")).toBe(false);
  expect(textMatcher("siobhan")("Siobhán")).toBe(true);
  expect(textMatcher("inci ışık")("İNCİ IŞIK")).toBe(true);
});
