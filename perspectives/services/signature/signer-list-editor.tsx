/*
 * Edits the signers of a request, one panel for each, with fields for a person or a group. The
 * caller holds the list: a field reports a partial change, the list editor merges it into the
 * signer concerned, and the whole new list goes up through onChange. Signers are told apart by
 * object identity, so a change must start from the signer object of the newest render. Choosing a
 * group also reads its members, which arrive later and are applied just if the choice still
 * stands.
 */
import { Button } from "@mui/material";
import { PlusIcon, TrashIcon } from "@phosphor-icons/react";
import { useRef, useState } from "react";
import { success } from "#base/result";
import { RowKeys } from "#base/row-keys";
import type { Group } from "#content/acls";
import {
  isSameAddress,
  newSigner,
  ownEmail,
  type Signer,
  updateSigner,
} from "#perspectives/services/clients/signature";
import {
  BorderedPanel,
  CheckInput,
  Choice,
  FieldGrid,
  FigureInput,
  StackedField,
  TextInput,
  useLoad,
} from "#shell/widgets";
import { SignatureImagePicker } from "./signature-image-picker.tsx";
import { loadGroupMembers, loadSignerGroups } from "./signer-groups.ts";

interface SignerListEditorProps {
  value: readonly Signer[];
  onChange(value: readonly Signer[]): void;
}

export function SignerListEditor({ value, onChange }: SignerListEditorProps) {
  // A group's members and a signature's image arrive later, when the list may have changed.
  const latest = useRef(value);
  // Kept in state so that one instance serves the component for its whole life. With the index as
  // key, removing signer 1 would hand the state of its fields to signer 2.
  const [rowKeys] = useState(() => new RowKeys<Signer>());
  const keys = rowKeys.of(value);
  latest.current = value;
  // Looks the signer up by identity in the newest list, not in the one of the render that made
  // this callback. If the signer has been removed or replaced meanwhile, nothing matches and the
  // list goes up with the same signers.
  const update = (changed: Signer, change: Partial<Signer>) =>
    onChange(
      latest.current.map((signer) =>
        signer === changed ? updateSigner(signer, change, ownEmail()) : signer,
      ),
    );

  // A new signer is built from the order of the last one in the list, which is undefined when the
  // list is empty.
  return (
    <>
      {value.map((signer, index) => (
        <BorderedPanel
          key={keys[index]}
          title={`Signer ${index + 1}`}
          footerButtons={[{ title: `Remove signer ${index + 1}`, icon: TrashIcon, color: "error" }]}
          outAction={() => onChange(value.toSpliced(index, 1))}
        >
          <SignerFields signer={signer} onChange={(change) => update(signer, change)} />
        </BorderedPanel>
      ))}
      <div className="buttons">
        <Button startIcon={<PlusIcon />} onClick={() => onChange([...value, newSigner(value.at(-1)?.order)])}>
          Add signer
        </Button>
      </div>
    </>
  );
}

interface SignerProps {
  signer: Signer;
  onChange(change: Partial<Signer>): void;
}

const kinds = [
  { val: "person", label: "Person" },
  { val: "group", label: "Group" },
];

/**
 * Each name serves both to read the signer's value and as the key of the change that is reported.
 * "as const" keeps the names literal, so that signer[name] passes the type check.
 */
const personFields = [
  ["email", "E-mail"],
  ["full_name", "Full name"],
  ["password", "Password"],
  ["phone", "Phone"],
] as const;

/**
 * The automatic options appear for a person whose address is the user's own, and the signature
 * picker once "Sign automatically" is ticked. Picking a signature replaces the whole list of
 * signatures with that one. An order that arrives as undefined is stored as 0.
 */
function SignerFields({ signer, onChange }: SignerProps) {
  return (
    <FieldGrid columns={3} sx={{ gridTemplateColumns: "repeat(auto-fill, minmax(200px, 1fr))" }}>
      <StackedField label="Kind">
        {(field) => (
          <Choice
            {...field}
            choices={kinds}
            value={signer.isGroup ? "group" : "person"}
            onChange={(kind) => onChange({ isGroup: kind === "group" })}
          />
        )}
      </StackedField>
      {signer.isGroup ? (
        <GroupField signer={signer} onChange={onChange} />
      ) : (
        personFields.map(([name, label]) => (
          <StackedField key={name} label={label} required={name === "email"}>
            {(field) => (
              <TextInput
                {...field}
                type={name === "password" ? "password" : "text"}
                value={signer[name]}
                onChange={(text) => onChange({ [name]: text })}
              />
            )}
          </StackedField>
        ))
      )}
      <StackedField label="Order" hint="Lower numbers sign first, equal ones at the same time.">
        {(field) => (
          <FigureInput {...field} value={signer.order} onChange={(order = 0) => onChange({ order })} />
        )}
      </StackedField>
      {!signer.isGroup && isSameAddress(signer.email, ownEmail()) && (
        <FieldGrid columns={1} className="whole">
          <div className="buttons">
            <CheckInput
              label="Sign automatically"
              value={signer.auto_sign}
              onChange={(auto_sign) => onChange({ auto_sign })}
            />
            <CheckInput
              label="Approve automatically"
              value={signer.auto_approval}
              onChange={(auto_approval) => onChange({ auto_approval })}
            />
          </div>
          {signer.auto_sign && (
            <SignatureImagePicker
              value={signer.signatures[0]}
              onChange={(placement) => onChange({ signatures: [placement] })}
            />
          )}
        </FieldGrid>
      )}
    </FieldGrid>
  );
}

/**
 * Joins type and id, so that groups of different types with the same id stay apart: "tenant 7" and
 * "subscription 7".
 */
const keyOf = ({ type, id }: Group) => `${type} ${id}`;

/**
 * A signer can have a group's name without its key, as one taken from an earlier request does. The
 * hint then shows the old name, and the group has to be chosen again.
 */
function GroupField({ signer: { group_name, groupKey, members }, onChange }: SignerProps) {
  const { data: groups } = useLoad("groups", async () => success(await loadSignerGroups()));
  // The signer may be edited while the members are read.
  const latest = useRef({ groupKey, onChange });
  // Renewed on each render, because choose needs the newest callback after its wait. Its own first
  // change has replaced the signer object by then, and the list editor would no longer find the
  // signer that the old callback holds.
  latest.current = { groupKey, onChange };
  // Stores the group at once with its members unknown, then reads them. If group B is chosen while
  // the members of A are still loading, the key no longer equals A's and the late answer is
  // dropped. A failed read clears name and key, so that the field is empty again and not left with
  // a group without members.
  async function choose(key: string) {
    const group = groups?.find((candidate) => keyOf(candidate) === key);
    if (!group) return;
    onChange({ group_name: group.name, groupKey: key, members: null });
    const loaded = await loadGroupMembers(group);
    if (latest.current.groupKey === key)
      latest.current.onChange(loaded.ok ? { members: loaded.data } : { group_name: "", groupKey: "" });
  }
  // The message about missing groups needs a loaded, empty list; while the groups load, the list
  // is undefined and nothing is said. Empty parts are filtered out before joining.
  const hints = [
    group_name && !groupKey && `It was ${group_name}.`,
    groups?.length === 0 ? "There are no groups that you may list." : members?.join(", "),
  ];
  // The key is held back until the groups are there, since before that it would match none of the
  // choices.
  return (
    <StackedField label="Group" required hint={hints.filter(Boolean).join(" ")}>
      {(field) => (
        <Choice
          {...field}
          disabled={!groups?.length}
          choices={groups?.map((group) => ({ val: keyOf(group), label: group.name })) ?? []}
          value={groups ? groupKey : ""}
          onChange={choose}
        />
      )}
    </StackedField>
  );
}
