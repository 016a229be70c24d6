/**
 * Copies text during a user gesture. Unlike `navigator.clipboard`, this also works in frames and on plain HTTP.
 * @returns whether the browser allowed it
 */
export function copyText(text: string): boolean {
  const fill = (event: ClipboardEvent) => {
    event.clipboardData?.setData("text/plain", text);
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  window.addEventListener("copy", fill, { capture: true });
  const isCopied = document.execCommand("copy");
  window.removeEventListener("copy", fill, { capture: true });
  return isCopied;
}
