/** The query of a link such as lumetry://open?action=viewTask&id=42, up to a second "?"; nothing without one. */
export const linkQuery = (link: string): string | undefined => /\?([^?]*)/.exec(link)?.[1];

/** An address for the log: queries may hold codes and tokens, which have no place there. */
export const withoutQuery = (url: string): string => url.replace(/\?.*/s, "?…");
