import { Box, Tab, Tabs } from "@mui/material";
import { Calls } from "./call-list.tsx";
import { Failures, Items } from "./item-list.tsx";
import { ItemTree } from "./item-tree.tsx";
import { MigrationBar } from "./migration-bar.tsx";
import { useMigration } from "./migration-store.ts";
import { StatusBar } from "./status-bar.tsx";
import { openTab, useView } from "./view-store.ts";

const lists = { items: Items, failures: Failures, calls: Calls };

/** The migration tool: copies a tree of content into another subscription. */
export default function MigrationScreen() {
  const tab = useView((view) => view.tab);
  const List = lists[tab];
  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
      <MigrationBar />
      <StatusBar />
      <Box sx={{ display: "flex", flex: 1, minHeight: 0 }}>
        <ItemTree />
        <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
          <ListTabs />
          <List />
        </Box>
      </Box>
    </Box>
  );
}

function ListTabs() {
  const tab = useView((view) => view.tab);
  const { objectsArray, callArray } = useMigration().migration.state;
  const failed = objectsArray.filter(({ status }) => status === "ERROR").length;
  return (
    <Tabs
      value={tab}
      aria-label="Lists of the run"
      sx={{ flex: "none", px: "12px", borderBottom: 1, borderColor: "line" }}
      onChange={(_, next) => openTab(next)}
    >
      <Tab value="items" label={`Items (${objectsArray.length})`} />
      <Tab value="failures" label={`Failures (${failed})`} />
      <Tab value="calls" label={`Calls (${callArray.length})`} />
    </Tabs>
  );
}
