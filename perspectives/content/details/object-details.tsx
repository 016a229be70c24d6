import { Box, IconButton, styled, Tab, Tabs, Tooltip } from "@mui/material";
import { XIcon } from "@phosphor-icons/react";
import { type ComponentType, lazy, Suspense } from "react";

import { type ContentObject, ObjectIcon } from "#perspectives/content/objects";
import { tokens } from "#shell/theme";
import { BusyButton, type BusyKeys, useBusyKeys } from "#shell/widgets";
import { detailsTabs } from "../details-tabs.ts";
import { objectActions } from "../object-actions.ts";
import type { DetailsTabProps } from "./details-tab.ts";
import { openDetailsTab, useDetailsPanel } from "./panel-store.ts";

const contents = new Map<string, ComponentType<DetailsTabProps>>(
  detailsTabs.map(({ id, load }) => [id, lazy(load)]),
);

const Panel = styled("aside")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  flex: "none",
  minHeight: 0,
  borderLeft: `1px solid ${theme.vars.palette.line}`,
  "& header": { display: "flex", alignItems: "center", gap: 8, padding: "8px 8px 4px 16px" },
  "& h2": { ...theme.typography.h2, flex: 1, minWidth: 0, margin: 0, overflowWrap: "anywhere" },
  "& .actions": { display: "flex", gap: 8, padding: "0 16px 4px" },
  "& .content": { flex: 1, minHeight: 0, overflow: "auto", padding: "12px 16px" },
}));

function DetailsActions({ object, busy }: { object: ContentObject; busy: BusyKeys }) {
  const actions = objectActions.filter(({ place, show }) => place === "details" && (show?.(object) ?? true));
  if (actions.length === 0) return null;
  return (
    <div className="actions">
      {actions.map((action) => (
        <Tooltip key={action.id} title={action.off?.(object) ?? ""}>
          <span>
            <BusyButton
              busy={busy.has(action.id)}
              disabled={action.off?.(object) !== undefined}
              startIcon={<action.icon size={16} />}
              onClick={() => busy.during(action.id, async () => action.run(object))}
            >
              {action.label}
            </BusyButton>
          </span>
        </Tooltip>
      ))}
    </div>
  );
}

/** The panel beside a list that shows the selected object under tabs. */
export function ObjectDetails({ object, onClose }: { object: ContentObject; onClose(): void }) {
  const busy = useBusyKeys();
  const { tab, wide } = useDetailsPanel();
  const tabs = detailsTabs.filter(({ show }) => show?.(object) ?? true);
  const open = tabs.find(({ id }) => id === tab) ?? tabs[0];
  const Content = open && contents.get(open.id);
  return (
    <Panel
      data-region="details"
      aria-label={object.name}
      style={{ width: wide ? "72%" : tokens.width.detail }}
    >
      <header>
        <ObjectIcon object={object} />
        <h2>{object.name}</h2>
        <IconButton aria-label="Close" onClick={onClose}>
          <XIcon size={16} />
        </IconButton>
      </header>
      <DetailsActions object={object} busy={busy} />
      <Box sx={{ px: 4, borderBottom: 1, borderColor: "line" }}>
        <Tabs value={open?.id ?? false} onChange={(_, id: string) => openDetailsTab(id, wide)}>
          {tabs.map(({ id, label }) => (
            <Tab key={id} value={id} label={label} />
          ))}
        </Tabs>
      </Box>
      <div className="content">
        <Suspense>{Content && <Content key={object.id} object={object} />}</Suspense>
      </div>
    </Panel>
  );
}
