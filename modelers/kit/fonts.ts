import regular from "@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-400-normal.woff2?url";
import medium from "@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-500-normal.woff2?url";
import semibold from "@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-600-normal.woff2?url";

const weights = { 400: regular, 500: medium, 600: semibold };

/** Browsers know only the font faces of the page itself, so these stand outside the shadow tree. */
export function fontFaces(): HTMLStyleElement {
  const style = document.createElement("style");
  style.textContent = Object.entries(weights)
    .map(
      ([weight, url]) =>
        `@font-face { font-family: "IBM Plex Sans"; font-weight: ${weight}; font-display: swap; src: url("${url}") format("woff2"); }`,
    )
    .join("\n");
  return style;
}
