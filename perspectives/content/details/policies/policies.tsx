import { Button, styled, Typography } from "@mui/material";
import { PlusIcon } from "@phosphor-icons/react";
import { useContentChange } from "#content/objects";
import { LoadStatus, onDemandDialog, openDialog, useLoad } from "#shell/widgets";
import type { DetailsTabProps } from "../details-tab.ts";
import { loadPolicies, type PolicyKind } from "./policy.ts";
import { PolicyPanel } from "./policy-panel.tsx";

const AddPolicyDialog = onDemandDialog(() => import("./add-policy-dialog.tsx"));

const Layout = styled("div")({
  display: "grid",
  gridTemplateColumns: "minmax(0, 720px)",
  alignContent: "start",
  gap: 12,
  "&[data-wide=true]": { padding: "10px 16px 16px", overflow: "auto" },
  "& > .buttons": { display: "flex", flexWrap: "wrap", gap: 8 },
});

const kinds: [kind: PolicyKind, label: string][] = [
  ["retention", "Add policy"],
  ["hold", "Add hold"],
];

/** The retention policies and holds of an object. */
export default function Policies({ object, wide }: DetailsTabProps) {
  const load = useLoad(object.id, (signal) => loadPolicies(object, signal));
  useContentChange(load.reload, object.id);
  const policies = load.data ?? [];
  const add = (kind: PolicyKind) =>
    openDialog((onClose) => (
      <AddPolicyDialog object={object} kind={kind} present={policies} onClose={onClose} />
    ));
  return (
    <Layout data-wide={wide}>
      <div className="buttons">
        {kinds.map(([kind, label]) => (
          <Button key={kind} startIcon={<PlusIcon size={16} />} onClick={() => add(kind)}>
            {label}
          </Button>
        ))}
      </div>
      <LoadStatus load={load} name="policies" skeleton />
      {load.data?.length === 0 && (
        <Typography role="status" sx={{ color: "soft" }}>
          This {object.category} has no retention policy or hold of its own.
        </Typography>
      )}
      {policies.map((policy) => (
        <PolicyPanel key={`${policy.kind} ${policy.id}`} object={object} policy={policy} />
      ))}
    </Layout>
  );
}
