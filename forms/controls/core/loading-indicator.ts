/** Milliseconds that a load may take before its placeholder shows. */
const placeholderDelay = 500;
/** A pause of this many milliseconds ends a burst of loads. */
const burstPause = 2000;

let burstStart = 0;
let latestStart = Number.NEGATIVE_INFINITY;

/** The delay for a load that starts now, such that all placeholders of one burst appear together. */
export function getSkeletonDelay(now = performance.now()): number {
  if (now - latestStart >= burstPause) burstStart = now;
  latestStart = now;
  return Math.max(0, placeholderDelay - Math.round(now - burstStart));
}
