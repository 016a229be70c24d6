/** Signs of dictionaries, such as "⼭". Many fonts draw them and letters such as "山" with one glyph, and tell the sign. */
export const isRadical = /[\u2e80-\u2fd5]/;
/** Those whose letters Unicode doesn't give, or gives in another form than fonts draw. */
const [otherRadicals, theirLetters] = [
  "⺒⺓⺟⺠⻁⻄⻅⻆⻉⻋⻑⻓⻔⻘⻙⻚⻛⻜⻝⻢⻣⻤⻥⻦⻨⻩⻫⻬⻭⻮⻯⻰⻱⻲⻳",
  "巳幺母民虎西见角贝车長长门青韦页风飞食马骨鬼鱼鸟麦黄斉齐歯齿竜龙龜亀龟",
];

/** Stands for another letter in each language. */
const door = "⼾";

/** @param isJapanese tells which letter the sign of a door stands for */
export function letterOf(sign: string, isJapanese: () => boolean): string {
  if (sign === door) return isJapanese() ? "戸" : "户";
  const at = otherRadicals.indexOf(sign);
  return at < 0 ? sign.normalize("NFKC") : theirLetters.charAt(at);
}
