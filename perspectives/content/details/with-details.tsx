/*
 * Places the details of one object beside a list and decides which object that is: the selected
 * row or, once a row has been selected, the folder while none is. Closing and `succeed` both work
 * by changing the list's selection.
 */
import { Box } from "@mui/material";
import { type ReactNode, useEffect, useRef, useState } from "react";
import type { ContentObject } from "#content/objects";
import { besideWidePanel, confirmLeave, EditorGroupContext, type List } from "#shell/widgets";
import { useUndoKey } from "../actions/undo.ts";
import { ObjectDetails } from "./object-details.tsx";
import { endEditing, useDetailsPanel } from "./panel-store.ts";

interface WithDetailsProps<Scope> {
  list: List<ContentObject, Scope>;
  /** Shown while no row is selected, so that the panel stays open during navigation. */
  folder?: ContentObject | null;
  /** The table of the list. */
  children: ReactNode;
}

/** A list of objects with the details of the selected one beside it. */
export function WithDetails<Scope>({ list, folder, children }: WithDetailsProps<Scope>) {
  const selected = list.useState((state) => state.selectedRow);
  const { wide } = useDetailsPanel();
  // The effect returns `endEditing` as its cleanup, so it runs when this component goes away, not
  // when it appears.
  useEffect(() => endEditing, []);
  const box = useRef<HTMLDivElement>(null);
  useUndoKey(box);
  const [stays, setStays] = useState(false);
  if (selected && !stays) setStays(true);
  const object = selected ?? (stays ? folder : null);
  const close = () =>
    confirmLeave(() => {
      // In the wide layout, closing ends the editing and keeps the selection.
      if (wide) return endEditing();
      // Both resets are needed: with `stays` left on, the folder would take the row's place, and a
      // row left selected would turn `stays` on again.
      setStays(false);
      list.select(null);
    });
  const succeed = (next: ContentObject) => {
    // If another row was selected in the meantime, that choice stands.
    if (list.state().selectedRow?.id === object?.id) list.select(next);
  };
  return (
    <Box ref={box} sx={{ display: "flex", flex: 1, minWidth: 0, minHeight: 0 }}>
      <Box
        sx={{
          display: "flex",
          minWidth: 0,
          ...(wide && object ? besideWidePanel : { flex: 1 }),
        }}
      >
        {children}
      </Box>
      <EditorGroupContext value={list.details}>
        {object && <ObjectDetails object={object} succeed={succeed} onClose={close} />}
      </EditorGroupContext>
    </Box>
  );
}
