import { createBrowser } from "./browser.ts";
import { findStartPlace } from "./start-place.ts";

/** The browser of the library's first tab. It stays where it is while other screens are open. */
export const libraryBrowser = createBrowser({ findStart: findStartPlace });
