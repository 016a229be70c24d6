import { useState } from "react";

interface Props {
  readonly id: string;
  readonly label: string;
  readonly text: string;
}

/** Says once that the text is on the clipboard. */
export function CopyButton({ id, label, text }: Props) {
  const [isCopied, setCopied] = useState(false);
  return (
    <button
      type="button"
      id={id}
      className="btn btn-secondary"
      disabled={isCopied}
      onClick={() => setCopied(copyText(text))}
    >
      {isCopied ? "Copied" : label}
    </button>
  );
}

/** Also works where a page may not use the clipboard by itself, as in frames or without a safe connection. */
function copyText(text: string): boolean {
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
