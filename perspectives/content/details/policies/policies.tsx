import { Button, Skeleton, styled, Typography } from "@mui/material";
import { PlusIcon } from "@phosphor-icons/react";
import { lazy, useEffect } from "react";
import { useContentChange } from "#content/objects";
import { openDialog, useList } from "#shell/widgets";
import type { DetailsTabProps } from "../details-tab.ts";
import { loadPolicies, type Policy, type PolicyKind } from "./policy.ts";
import { PolicyPanel } from "./policy-panel.tsx";

const AddPolicyDialog = lazy(() => import("./add-policy-dialog.tsx"));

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

/** What says how long an object is kept. */
export default function Policies({ object, wide }: DetailsTabProps) {
  const list = useList<Policy>({ load: ({ signal }) => loadPolicies(object, signal) });
  useEffect(() => {
    list.reload();
    return list.close;
  }, [list]);
  useContentChange(list.reload);
  const answer = list.useState((state) => state.answer);
  const policies = answer && "rows" in answer ? answer.rows : [];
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
      {!answer && <Skeleton aria-label="Loading policies" height={120} />}
      {answer && "message" in answer && (
        <Typography role="alert" sx={{ color: "failed" }}>
          The policies could not be loaded. {answer.message} <Button onClick={list.reload}>Try again</Button>
        </Typography>
      )}
      {answer && "rows" in answer && policies.length === 0 && (
        <Typography role="status" sx={{ color: "soft" }}>
          No retention policy and no hold keeps this {object.category}.
        </Typography>
      )}
      {policies.map((policy) => (
        <PolicyPanel key={`${policy.kind} ${policy.id}`} object={object} policy={policy} />
      ))}
    </Layout>
  );
}
