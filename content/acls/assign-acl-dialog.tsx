import { Checkbox, FormControlLabel, styled } from "@mui/material";
import { useState } from "react";
import type { ContentObject } from "#content/objects";
import {
  BusyButton,
  Choice,
  DialogFrame,
  LoadStatus,
  StackedField,
  useBusyKeys,
  useLoad,
} from "#shell/widgets";
import { readAccessLists } from "./access-list.ts";
import { type AclOptions, noOptions } from "./acl-options.ts";
import { type AclTarget, assignAcl, grantBrowse, nameOf, readAssigned } from "./assign-acl.ts";
import { Permits } from "./permits.tsx";

const Body = styled("div")({
  display: "grid",
  gap: 12,
  "& .options": { display: "flex", flexWrap: "wrap", gap: "0 16px" },
});

const hasOtherVersions = ({ latest, version_no }: ContentObject): boolean =>
  !latest || Number.parseFloat(version_no) > 1;

interface AclAssignDialogProps {
  target: AclTarget;
  onClose(): void;
}

/** Gives an object, or the definition of a type or trait, another access list. */
export function AclAssignDialog({ target, onClose }: AclAssignDialogProps) {
  const load = useLoad("acls", readAccessLists);
  const lists = load.data ?? [];
  const assigned = useLoad("assigned", (signal) => readAssigned(target, signal));
  const [choice, setChoice] = useState<string>();
  const chosen = choice ?? assigned.data ?? "";
  const [options, setOptions] = useState(noOptions);
  const busy = useBusyKeys();
  const acl = lists.find(({ id }) => id === chosen);
  const choices = lists.map(({ id, name }) => ({ val: id, label: name }));
  if (!acl) choices.unshift({ val: chosen, label: "Choose an ACL" });

  const option = (name: keyof AclOptions, label: string, disabled = false) => (
    <FormControlLabel
      label={label}
      disabled={disabled}
      control={
        <Checkbox
          checked={options[name] && !disabled}
          onChange={(_, checked) => setOptions({ ...options, [name]: checked })}
        />
      }
    />
  );

  return (
    <DialogFrame
      open
      title={`Assign ACL to ${nameOf(target)}`}
      onClose={onClose}
      main={{
        label: "Assign",
        disabled: !acl,
        run: (dialog) => dialog.closeIf(!!acl && assignAcl(target, acl, options, dialog.signal)),
      }}
    >
      <Body>
        <StackedField label="ACL" hint={acl?.description}>
          {(field) => <Choice {...field} value={chosen} choices={choices} onChange={setChoice} />}
        </StackedField>
        <LoadStatus load={load} name="ACLs" />
        <LoadStatus load={assigned} name="present ACL" />
        {acl && <Permits acl={acl} />}
        {target.mode === "instance" && target.object.category === "folder" && (
          <div className="options">
            {option("recursive", "Include contents")}
            {option("force", "Replace existing ACLs")}
            {option("async", "Run in the background", !options.recursive)}
          </div>
        )}
        {options.recursive && !options.force && <p>Contents that have an ACL already keep it.</p>}
        {target.mode === "instance" && hasOtherVersions(target.object) && (
          <p>The document's other versions keep the ACL that they have.</p>
        )}
        {target.mode !== "instance" && chosen === assigned.data && load.data && (
          <div>
            <BusyButton
              busy={busy.has("grantBrowse")}
              onClick={() =>
                busy.during("grantBrowse", async () => {
                  if (await grantBrowse(target)) onClose();
                })
              }
            >
              Let all users of the tenant browse
            </BusyButton>
            {acl && <p>This adds them to {acl.name}, so it also counts for all else that has this ACL.</p>}
          </div>
        )}
      </Body>
    </DialogFrame>
  );
}
