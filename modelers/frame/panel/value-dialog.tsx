import { textOf } from "#diagram/stencilsets";
import { Dialog } from "#modelers/kit";
import { storedValue } from "#modelers/values";
import type { PopupProps } from "./property-editor.ts";

/** Shows a value that can't be edited here. */
export const ValueDialog = ({ entry, onClose }: PopupProps) => (
  <Dialog title={textOf(entry.property.title)} onClose={onClose}>
    <p className="value-note">This value can't be edited here. It stays in the model unchanged.</p>
    {/* biome-ignore lint/a11y/noNoninteractiveTabindex: keys scroll it */}
    <pre className="value-code" tabIndex={0}>
      {JSON.stringify(storedValue(entry.value), null, 2)}
    </pre>
  </Dialog>
);
