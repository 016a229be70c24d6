/** Gaps between steps. */
export const gap = { column: 50, row: 40 };

/** Padding inside a lane. */
export const margin = { left: 60, top: 30, right: 40, bottom: 40 };
