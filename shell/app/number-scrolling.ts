/** Scrolling over a focused number field moves the page, and no longer steps the number, which could go unnoticed. */
export function keepNumbersWhileScrolling(): void {
  let kept: HTMLInputElement | undefined;
  const release = () => {
    if (kept) kept.readOnly = false;
    kept = undefined;
  };
  const keep = ({ target }: Event) => {
    release();
    if (!(target instanceof HTMLInputElement) || target.type !== "number" || target.readOnly) return;
    // Browsers step only what can be edited.
    target.readOnly = true;
    kept = target;
    setTimeout(release);
  };
  window.addEventListener("wheel", keep, { capture: true, passive: true });
  // What is typed while the page still scrolls would be lost.
  window.addEventListener("keydown", release, { capture: true });
}
