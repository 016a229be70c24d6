/*
 * Shows a button until the form holds a draft of a new trait, then a row with a choice of its
 * definition and a field for its name. The draft lives in the form as newTrait, and undefined
 * means that nobody is adding one. The form also says through canAddTrait whether the draft may be
 * added, so this component only edits it and passes on Enter, Add and Cancel.
 */
import { Button, styled } from "@mui/material";
import { PlusIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { TextInput } from "#shell/widgets";
import { TraitChoice } from "./definition-choice.tsx";
import type { ObjectForm } from "./use-object-form.ts";

const NewTrait = styled("div")(({ theme }) => ({
  display: "grid",
  gridTemplateColumns: "minmax(0, 1fr) minmax(0, 1fr) auto auto",
  alignItems: "center",
  gap: 8,
  maxWidth: 560,
  margin: "8px 0",
  "& p": { ...theme.typography.caption, gridColumn: "1 / -1", margin: 0, color: theme.vars.palette.failed },
}));

/** Adds a trait instance: which trait it is of, and what tells it apart from others of the same trait. */
export function AddTrait({ form }: { form: ObjectForm }) {
  const { newTrait, setNewTrait, canAddTrait, addTrait } = form;
  // False at first, so the button doesn't take the focus when the form appears, only when it comes
  // back after the fields.
  const [wasOpen, setWasOpen] = useState(false);
  if (!newTrait) {
    return (
      <Button
        sx={{ margin: "8px 0" }}
        startIcon={<PlusIcon size={16} />}
        // The focus returns from the fields that the button opened.
        autoFocus={wasOpen}
        onClick={() => {
          setWasOpen(true);
          // The empty draft is what swaps the button for the fields.
          setNewTrait({ definition: "", name: "" });
        }}
      >
        Add new trait
      </Button>
    );
  }
  // With both parts filled in, a false canAddTrait is read as a name that is taken, and the alert
  // says so.
  const { definition, name } = newTrait;
  return (
    <NewTrait
      onKeyDown={(event) => {
        // Enter ends the name here, not the dialog around it.
        if (event.key !== "Enter" || !(event.target instanceof HTMLInputElement)) return;
        // Enter on the two buttons never gets here, as they aren't input elements, so it still
        // presses them.
        event.preventDefault();
        if (canAddTrait) addTrait();
      }}
    >
      <TraitChoice
        aria-label="Trait"
        value={definition}
        onChange={(chosen) => setNewTrait({ ...newTrait, definition: chosen })}
        autoFocus
      />
      <TextInput
        aria-label="Instance name"
        placeholder="Instance name"
        value={name}
        onChange={(typed) => setNewTrait({ ...newTrait, name: typed })}
      />
      <Button disabled={!canAddTrait} onClick={addTrait}>
        Add
      </Button>
      <Button variant="text" onClick={() => setNewTrait(undefined)}>
        Cancel
      </Button>
      {definition && name.trim() && !canAddTrait && (
        <p role="alert">The object has this trait already. Enter another name.</p>
      )}
    </NewTrait>
  );
}
