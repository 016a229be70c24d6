/** Makes the browser ask before the window closes or reloads, until the returned function is called. */
export function guardWindow(): () => void {
  const abort = new AbortController();
  window.addEventListener("beforeunload", (event) => event.preventDefault(), abort);
  return () => abort.abort();
}

/** Whether anything would be lost with the page. All its editors answer, as if the window were about to close. */
export const isWindowGuarded = (): boolean =>
  !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
