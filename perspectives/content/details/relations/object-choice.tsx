/*
 * Renders a button that looks like a form field and shows the chosen object's icon and name, or a
 * prompt while there is none. It keeps no state: a click calls `onChoose`, and the parent passes
 * the new object back in.
 */
import { Button } from "@mui/material";
import { FoldersIcon } from "@phosphor-icons/react";
import { type ContentObject, ObjectIcon } from "#content/objects";
import { tokens } from "#shell/theme";

interface ObjectChoiceProps {
  id?: string;
  label: string;
  object: ContentObject | null;
  /** Opens the library to pick one. */
  onChoose(): void;
}

/** A field that holds an object of the library. */
export function ObjectChoice({ id, label, object, onChoose }: ObjectChoiceProps) {
  // The accessible name joins label and text, as in "Source: Choose an object".
  const text = object?.name ?? "Choose an object";
  return (
    <Button
      id={id}
      aria-label={`${label}: ${text}`}
      fullWidth
      title={object?.name}
      startIcon={object && <ObjectIcon object={object} />}
      endIcon={<FoldersIcon size={16} />}
      onClick={onChoose}
      sx={{ height: tokens.height.controlInForm, fontWeight: 400, color: object ? "ink" : "soft" }}
    >
      <span
        style={{
          flex: 1,
          textAlign: "left",
          overflow: "hidden",
          textOverflow: "ellipsis",
          whiteSpace: "nowrap",
        }}
      >
        {text}
      </span>
    </Button>
  );
}
