import { useEffect, useState } from "react";
import { type ContentObject, readList, readRecord, sendChange } from "#content/objects";
import { notify } from "#shell/context";
import { request, serviceRequest } from "#shell/net";
import { Choice, DialogFrame, StackedField } from "#shell/widgets";
import { type Policy, type PolicyKind, policiesPath, readPolicy } from "./policy.ts";

const words = {
  retention: { name: "policy", list: "retention-policies" },
  hold: { name: "hold", list: "holds" },
} as const;

async function loadChoices(kind: PolicyKind): Promise<Policy[]> {
  const { list } = words[kind];
  const { data } = await request(serviceRequest("get", `/retention/v4/${list}?offset=0&count=1000`));
  return readList(readRecord(readRecord(data)._embedded)[list]).map((row) => readPolicy(kind, row));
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
  const [policies, setPolicies] = useState<readonly Policy[]>([]);
  const [id, setId] = useState("");
  useEffect(() => {
    loadChoices(kind).then(setPolicies);
  }, [kind]);
  const { name } = words[kind];
  const choices = policies
    .filter((policy) => policy.enabled && !present.some((one) => one.id === policy.id))
    .map((policy) => ({ val: policy.id, label: policy.title }));
  const add = async () => {
    const { message } = await sendChange("post", policiesPath(object, kind), { id });
    if (message !== undefined) return;
    notify("success", `Added the ${name} to ${object.name}.`);
    onClose();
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
    </DialogFrame>
  );
}
