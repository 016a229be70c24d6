/*
 * Shows a dialog with a checkbox for each flag, grouped by choice, and writes the result into the
 * nodes' `flags`. Clicks are only collected while the dialog is open; the nodes change when the
 * primary button closes it.
 */
import {
  DefaultDialog,
  DialogButton,
  type DocumentNode,
  type FlagItem,
  ModalDialogService,
  type PageNode,
  serviceInjector,
} from "#capture/library";
import { libraryText, text } from "../services.ts";

export interface FlagChoice {
  /**
   * Also the key of the group, so titles must differ.
   */
  title: string;
  flags: readonly FlagItem[];
  nodes: readonly (DocumentNode | PageNode)[];
}

/** Sets and removes flags. A flag that only some of the nodes have stays as it is, unless the user changes it. */
export function openFlagDialog(choices: readonly FlagChoice[], onChange: () => void): void {
  // Holds only boxes that the user has touched, with their last state; an untouched mixed flag is
  // therefore never written.
  const changes = new Map<FlagItem, { nodes: FlagChoice["nodes"]; isSet: boolean }>();
  const template = choices.map(({ title, flags, nodes }) => (
    <fieldset key={title}>
      <legend>{title}</legend>
      {flags.map((flag) => {
        const count = nodes.filter((node) => node.flags.includes(flag.name)).length;
        return (
          <label key={flag.name}>
            <input
              type="checkbox"
              defaultChecked={count === nodes.length}
              ref={(box) => {
                // HTML has no attribute for the mixed state, so it is set on the element. With 1
                // of 3 nodes flagged the box is mixed, with 3 of 3 checked.
                if (box) box.indeterminate = count > 0 && count < nodes.length;
              }}
              onChange={({ target }) => changes.set(flag, { nodes, isSet: target.checked })}
            />{" "}
            {flag.name}
          </label>
        );
      })}
    </fieldset>
  ));
  serviceInjector
    .get(ModalDialogService)
    .openDialog(DefaultDialog, {
      dialogType: "ModalWindow",
      titleText: text("command.flag2"),
      template,
      primaryButton: { text: text("command.flag2") },
      secondaryButton: { text: libraryText("pageviewer.navbar.cancel") },
      closeOnEscapeClick: true,
    })
    .afterClosed.subscribe((result) => {
      // Cancelling, or confirming without a change, doesn't call `onChange`.
      if (result?.button !== DialogButton.PRIMARY || !changes.size) return;
      // The name is removed before it is added, so no node gets it twice.
      for (const [{ name }, { nodes, isSet }] of changes)
        for (const node of nodes)
          node.flags = [...node.flags.filter((flag) => flag !== name), ...(isSet ? [name] : [])];
      onChange();
    });
}
