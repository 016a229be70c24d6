import { createHash } from "node:crypto";
import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { type Html, html } from "./html.ts";
import style from "./page.css?raw";
import { type Answer, HttpError, type Route } from "./service.ts";

const FONTS = /^(sans-[456]00|mono-400)$/;

/** An HTML page, such as the sign-in page, with the sandbox's style sheet. */
export function page(title: string, content: Html, status = 200, frameAncestors = "'none'"): Answer {
  const { text } = html`<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<link rel="icon" href="data:,">
<link rel="stylesheet" href="/sandbox/page.css">
</head>
<body>
${content}
</body>
</html>
`;
  return {
    status,
    headers: {
      "content-type": "text/html; charset=utf-8",
      "cache-control": "no-store",
      "content-security-policy": `default-src 'self'; img-src data:; frame-ancestors ${frameAncestors}`,
    },
    body: text,
  };
}

/** Serves the pages' static files. */
export const pageRoutes: Route[] = [
  {
    method: "GET",
    path: "/sandbox/page.css",
    open: true,
    answer: () => ({ status: 200, headers: { "content-type": "text/css" }, body: style }),
  },
  {
    method: "GET",
    path: "/sandbox/fonts/:font",
    open: true,
    async answer({ params: { font = "" } }) {
      if (!FONTS.test(font)) throw new HttpError(404, `There is no font ${font}`);
      const [face, weight] = font.split("-");
      const file = `@fontsource/ibm-plex-${face}/files/ibm-plex-${face}-latin-${weight}-normal.woff2`;
      const body = await readFile(createRequire(import.meta.url).resolve(file));
      return {
        status: 200,
        headers: { "content-type": "font/woff2", "cache-control": "max-age=86400" },
        body,
      };
    },
  },
];

/** The digest under which a page runs a service's script. */
export const integrityOf = (script: string): string =>
  `sha384-${createHash("sha384").update(script).digest("base64")}`;
