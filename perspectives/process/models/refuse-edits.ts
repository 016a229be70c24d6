import { whileSaving } from "#shell/widgets";

/** Takes no edits in a modeler while its model is saved, since they would be lost. Then the focus is where it was. */
export async function refuseEdits<Result>(
  modeler: HTMLElement,
  work: () => Promise<Result>,
): Promise<Result> {
  const focused = modeler.shadowRoot?.activeElement;
  modeler.inert = true;
  try {
    return await whileSaving(work);
  } finally {
    modeler.inert = false;
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  }
}
