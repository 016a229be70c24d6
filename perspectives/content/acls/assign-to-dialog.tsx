import { styled } from "@mui/material";
import { useState } from "react";
import type { AccessList } from "#content/acls";
import { assignAcl, type Definition } from "#content/acls";
import { TraitChoice, TypeChoice } from "#content/attributes";
import { Choice, DialogFrame, StackedField } from "#shell/widgets";

const Body = styled("div")({ display: "grid", gridTemplateColumns: "160px minmax(0, 1fr)", gap: 12 });

const kinds = [
  { val: "typeDefinition", label: "Type" },
  { val: "traitDefinition", label: "Trait" },
];

interface AssignToDialogProps {
  acl: AccessList;
  onClose(): void;
}

/** Gives an access list to a type or a trait. Objects get theirs where they are. */
export default function AssignToDialog({ acl, onClose }: AssignToDialogProps) {
  const [target, setTarget] = useState<Definition>({ mode: "typeDefinition", systemName: "" });
  const { mode, systemName } = target;
  const choose = (name: string) => setTarget({ mode, systemName: name });
  return (
    <DialogFrame
      open
      title={`Assign ${acl.name}`}
      onClose={onClose}
      main={{
        label: "Assign",
        disabled: systemName === "",
        run: (dialog) => dialog.closeIf(assignAcl(target, acl)),
      }}
    >
      <Body>
        <StackedField label="Assign to">
          {(field) => (
            <Choice
              {...field}
              value={mode}
              choices={kinds}
              onChange={(kind) => setTarget({ mode: kind as Definition["mode"], systemName: "" })}
            />
          )}
        </StackedField>
        <StackedField label="Name">
          {(field) =>
            mode === "typeDefinition" ? (
              <TypeChoice {...field} category="" value={systemName} onChange={choose} />
            ) : (
              <TraitChoice {...field} value={systemName} onChange={choose} />
            )
          }
        </StackedField>
      </Body>
    </DialogFrame>
  );
}
