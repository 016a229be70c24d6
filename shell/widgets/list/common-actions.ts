import { PencilSimpleIcon, PlusIcon, TrashIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";
import { openDialog } from "../dialog/open-dialog.tsx";
import type { RowAction, ToolbarAction } from "./list-action.ts";

/* The actions that most lists have. Each opens the dialog that `draw` renders. */

type DrawForRow<Row> = (row: Row, onClose: () => void) => ReactNode;

export const addAction = (draw: (onClose: () => void) => ReactNode, label = "Add new"): ToolbarAction => ({
  id: "addNew",
  label,
  icon: PlusIcon,
  place: "toolbar",
  tone: "main",
  run: () => openDialog(draw),
});

export const editAction = <Row>(draw: DrawForRow<Row>): RowAction<Row> => ({
  id: "editObject",
  label: "Edit",
  icon: PencilSimpleIcon,
  place: "row",
  opens: true,
  run: (row) => openDialog((onClose) => draw(row, onClose)),
});

export const deleteAction = <Row>(draw: DrawForRow<Row>, label = "Delete"): RowAction<Row> => ({
  id: "deleteObject",
  label,
  icon: TrashIcon,
  place: "row",
  tone: "danger",
  key: "Delete",
  run: (row) => openDialog((onClose) => draw(row, onClose)),
});
