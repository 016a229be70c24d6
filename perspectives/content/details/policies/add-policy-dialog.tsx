import { useState } from "react";
import { type ContentObject, createContent, loadCollection, readMeantVersion } from "#content/objects";
import { readAll } from "#content/workflow";
import { notify } from "#shell/context";
import { expectConfirmation } from "#shell/net";
import { Choice, DialogFrame, LoadStatus, type RunningDialog, StackedField, useLoad } from "#shell/widgets";
import { type Policy, type PolicyKind, policiesPath, readPolicy } from "./policy.ts";

const words = {
  retention: { name: "policy", list: "retention-policies" },
  hold: { name: "hold", list: "holds" },
} as const;

function loadChoices(kind: PolicyKind, signal: AbortSignal) {
  const { list } = words[kind];
  const path = `/retention/v4/${list}?offset=0&count=1000`;
  return readAll(path, list, (row) => readPolicy(kind, row), { signal, quiet: true });
}

interface AddPolicyDialogProps {
  object: ContentObject;
  kind: PolicyKind;
  /** What is on the object already. */
  present: readonly Policy[];
  onClose(): void;
}

/** Puts an object under a retention policy or a hold. */
export default function AddPolicyDialog({ object, kind, present, onClose }: AddPolicyDialogProps) {
  const policies = useLoad(kind, (signal) => loadChoices(kind, signal));
  const [id, setId] = useState("");
  const { name } = words[kind];
  const choices = (policies.data ?? [])
    .filter((policy) => policy.enabled && !present.some((one) => one.id === policy.id))
    .map((policy) => ({ val: policy.id, label: policy.title }));
  const add = async (dialog: RunningDialog) => {
    const version = await readMeantVersion(object);
    if (!version || dialog.signal.aborted) return dialog.stay();
    const path = policiesPath(version, kind);
    const { ok } = await createContent({
      path,
      data: { id },
      expected: expectConfirmation,
      // An object has a policy once, whoever has added it.
      lookup: {
        load: loadCollection(`${path}?page=1&items-per-page=100`),
        madeAt: null,
        madeBy: null,
        sent: {},
        read: (row) => readPolicy(kind, row).id === id || null,
      },
    });
    if (ok) notify("success", `Added the ${name} to ${object.name}.`);
    return dialog.closeIf(ok);
  };
  return (
    <DialogFrame
      open
      width="small"
      title={`Add ${name} to ${object.name}`}
      onClose={onClose}
      main={{ label: "Add", run: add, disabled: id === "" }}
    >
      <StackedField label={kind === "retention" ? "Retention policy" : "Hold"} required>
        {(field) => (
          <Choice
            {...field}
            value={id}
            onChange={setId}
            choices={[{ val: "", label: `Choose a ${name}` }, ...choices]}
          />
        )}
      </StackedField>
      <LoadStatus load={policies} name="choices" />
    </DialogFrame>
  );
}
