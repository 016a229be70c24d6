import regular from "@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-400-normal.woff2?url";
import medium from "@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-500-normal.woff2?url";
import semibold from "@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-600-normal.woff2?url";

/** Font files by family and weight. Hosts' stylesheets know the text font as "Orvessa Sans". */
const families = {
  "IBM Plex Sans": { 400: regular, 500: medium, 600: semibold },
  "Orvessa Sans": { 400: regular, 700: semibold },
};

/** Browsers ignore `@font-face` in a shadow tree, so this style element belongs in the light DOM. */
export function fontFaces(): HTMLStyleElement {
  const style = document.createElement("style");
  style.textContent = Object.entries(families)
    .flatMap(([family, files]) =>
      Object.entries(files).map(
        ([weight, url]) =>
          `@font-face { font-family: "${family}"; font-weight: ${weight}; font-display: swap; src: url("${url}") format("woff2"); }`,
      ),
    )
    .join("\n");
  return style;
}
