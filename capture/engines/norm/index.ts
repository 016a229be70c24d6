import { NormLocateFacade } from "./facade.ts";

export { expandYear } from "./dates/calendar.ts";
export { ParseDate } from "./dates/date-normalizer.ts";
export { getInternalNormId, type LocatedValue } from "./facade.ts";
export type { OcrPage } from "./geo-lines.ts";
export { CustomTesselCaptureSequenceSetup, normSequenceNames } from "./sequences/predefined-sequences.ts";

/** The library's entry. The image widget publishes it as a page global of this name. */
export const ZUR = new NormLocateFacade();
