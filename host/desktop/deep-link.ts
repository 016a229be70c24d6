/** The query of a link such as lumetry://open?action=viewTask&id=42, up to a second "?"; nothing without one. */
export const linkQuery = (link: string): string | undefined => /\?([^?]*)/.exec(link)?.[1];
