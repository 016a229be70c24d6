/** The font families that the editor offers. */
export const FontFamilyList =
  `Arial, Arial Black, Verdana, Tahoma, Trebuchet MS, Times New Roman, Georgia, Garamond,
  Courier New, Brush Script MT, Comic Sans MS, Impact, Lucida Console, Palatino, Bookman, Avant Garde, Courier,
  Helvetica, Geneva, Optima, Futura, Baskerville, Didot, American Typewriter, Andale Mono, Monaco, Bradley Hand,
  Chalkduster, Copperplate, Papyrus, Trattatello, Snell Roundhand, Zapfino, Herculanum`.split(/,\s+/);
