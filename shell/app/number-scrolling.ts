/** Scrolling over a focused number field moves the page, and no longer steps the number, which could go unnoticed. */
export function keepNumbersWhileScrolling(): void {
  const keep = ({ target }: Event) => {
    if (!(target instanceof HTMLInputElement) || target.type !== "number" || target.readOnly) return;
    // Browsers step only what can be edited.
    target.readOnly = true;
    setTimeout(() => {
      target.readOnly = false;
    });
  };
  window.addEventListener("wheel", keep, { capture: true, passive: true });
}
