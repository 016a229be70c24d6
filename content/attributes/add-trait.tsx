import { Button, styled } from "@mui/material";
import { PlusIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { TextInput } from "#shell/widgets";
import { TraitChoice } from "./definition-choice.tsx";
import type { TraitEntry } from "./object-model.ts";

const NewTrait = styled("div")(({ theme }) => ({
  display: "grid",
  gridTemplateColumns: "minmax(0, 1fr) minmax(0, 1fr) auto auto",
  alignItems: "center",
  gap: 8,
  maxWidth: 560,
  margin: "8px 0",
  "& p": { ...theme.typography.caption, gridColumn: "1 / -1", margin: 0, color: theme.vars.palette.failed },
}));

interface AddTraitProps {
  traits: readonly TraitEntry[];
  onAdd(definition: string, name: string): void;
}

/** Adds a trait instance: which trait it is of, and what tells it apart from others of the same trait. */
export function AddTrait({ traits, onAdd }: AddTraitProps) {
  const [open, setOpen] = useState<boolean>();
  const [definition, setDefinition] = useState("");
  const [name, setName] = useState("");
  const exists = traits.some((trait) => trait.definition === definition && trait.name === name.trim());
  const close = () => {
    setOpen(false);
    setDefinition("");
    setName("");
  };
  if (!open) {
    return (
      <Button
        sx={{ margin: "8px 0" }}
        startIcon={<PlusIcon size={16} />}
        // The focus returns from the fields that the button opened.
        autoFocus={open === false}
        onClick={() => setOpen(true)}
      >
        Add new trait
      </Button>
    );
  }
  const isReady = definition !== "" && name.trim() !== "" && !exists;
  const add = () => {
    onAdd(definition, name.trim());
    close();
  };
  return (
    <NewTrait
      onKeyDown={(event) => {
        // Enter ends the name here, not the dialog around it.
        if (event.key !== "Enter" || !(event.target instanceof HTMLInputElement)) return;
        event.preventDefault();
        if (isReady) add();
      }}
    >
      <TraitChoice aria-label="Trait" value={definition} onChange={setDefinition} autoFocus />
      <TextInput aria-label="Instance name" placeholder="Instance name" value={name} onChange={setName} />
      <Button disabled={!isReady} onClick={add}>
        Add
      </Button>
      <Button variant="text" onClick={close}>
        Cancel
      </Button>
      {exists && <p role="alert">The object has this trait already. Enter another name.</p>}
    </NewTrait>
  );
}
