import { Box } from "@mui/material";
import { AppWindowIcon, BuildingsIcon, type Icon } from "@phosphor-icons/react";
import { readRecord } from "#base/json";
import { JsonViewer } from "#shell/json";
import { expectJson } from "#shell/net";
import { tokens } from "#shell/theme";
import { BorderedPanel, LoadStatus, NameValueRows, useLoad } from "#shell/widgets";
import { type Level, readScope } from "./directory.ts";

/** "displayName" gives "Display name", "tenantId" gives "Tenant ID". */
function labelOf(member: string): string {
  const words = member
    .replace(/[A-Z]/g, " $&")
    .replaceAll("_", " ")
    .toLowerCase()
    .replace(/\bid\b/, "ID");
  return words.charAt(0).toUpperCase() + words.slice(1);
}

const shown = (value: unknown) =>
  typeof value === "object" && value !== null ? <JsonViewer jsonValue={value} /> : String(value ?? "");

function Details({ level, title, icon }: { level: Level; title: string; icon: Icon }) {
  const load = useLoad(level, (signal) => readScope(level, "", expectJson(readRecord), signal));
  const members = Object.entries(load.data ?? {}).filter(([name]) => name !== "_links");
  return (
    <BorderedPanel title={title} icon={icon}>
      <LoadStatus load={load} name="details" skeleton />
      <NameValueRows
        inMinWidth={tokens.width.label}
        rows={members.map(([name, value]) => [labelOf(name), shown(value)])}
      />
    </BorderedPanel>
  );
}

/** What the administration service knows of the tenant and of its subscription. */
export default function TenantDetails() {
  return (
    <Box sx={{ flex: 1, overflow: "auto" }}>
      <h2 className="spoken">Tenant Details</h2>
      <Box sx={{ display: "grid", gap: 4, p: 4, maxWidth: tokens.width.dialog }}>
        <Details level="tenant" title="Tenant" icon={BuildingsIcon} />
        <Details level="subscription" title="Subscription" icon={AppWindowIcon} />
      </Box>
    </Box>
  );
}
