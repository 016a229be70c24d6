/** What happens once in a page before the element exists: styles, page globals and language packs. */
import textFont from "@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-400-normal.woff2?inline";
import { adoptSheet, createSheet } from "#base/styles";
import { ZUR } from "#capture/engines/norm";
import { checkIndexedDBAvailable, registerIcons, ZRConfig, ZRError } from "#capture/library";
import { DataApi, OcrData } from "./api/data-api.ts";
import { tagName } from "./api/host.ts";
import { ImageWidgetElement } from "./element.ts";
import { language, log } from "./services.ts";
import { icons } from "./toolbar/icons.ts";

const cultures = "en ar ca cs de es fi fr he hu it ja-JP kk ko-KR nl pl pt ro ru sk sv uk zh-CN".split(" ");

/** A host that wants other values sets them after the script has run. */
const configuration = {
  version: "xx.x.0.0",
  theme: "qvdef",
  logLevel: "Error",
  langPackDef: { pxw: cultures, zrlib: cultures },
  // Deployment settings. Without an address the library uses "/zr-rest".
  baseRestUrl: "",
  signUpUrl: "",
  communityUrl: "",
  qvdsClientId: "",
  buildId: "",
  authMode: "Auto",
  userGuideUrl: "",
  maxStampFileSize: 300_000,
  maxStampStorageSize: 4_000_000,
};

let started: Promise<void> | undefined;

/** Registers the tag, if it is free. The page globals exist as soon as this returns. */
export function startWidget(): Promise<void> {
  started ??= start();
  return started;
}

async function start(): Promise<void> {
  if (customElements.get(tagName)) return;
  // A shadow root's own sheets can't declare fonts. Without loose accents, since browsers misplace those of "ễ".
  const fontFace = `@font-face { font-family: "Orvessa Sans"; font-weight: 400; src: url("${textFont}"); unicode-range: U+0-2FF, U+370-10FFFF; }`;
  adoptSheet(document, createSheet(fontFace));
  registerIcons(icons);
  Object.assign(ZRConfig, configuration);
  ZRConfig.appResources ??= { strings: {} };
  ZRConfig.log ??= log;
  const page = globalThis as { Morlisk?: object };
  Object.assign(page, { ZUR, Morlisk: { ...page.Morlisk, Widget: { DataApi, OcrData } } });

  log.info(`Orvessa Capture Widget, Version: ${ZRConfig.version ?? "0.0.0-dev.0"}`);
  await checkIndexedDBAvailable();
  for (const pack of ["pxw", "zrlib"]) {
    if (!(await language.init(pack, { shouldLoadFromAppResources: true })))
      throw new ZRError("Language Pack not available.");
  }
  if (!customElements.get(tagName)) customElements.define(tagName, ImageWidgetElement);
}
