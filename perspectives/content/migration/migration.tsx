/*
 * Lays out the migration screen: the bar and the status line on top, the tree of items at the
 * left, and beside it one list behind tabs. The chosen tab lives in the view store, so other code
 * can switch it, as `showCalls` does when it lists the calls of an item. The labels of the tabs
 * read the run's state from the migration store themselves.
 */
import { Box, Tab, Tabs } from "@mui/material";
import { Calls } from "./call-list.tsx";
import type { MigrationState } from "./engine/index.ts";
import { allItems, failedItems, warnedItems } from "./item-list.tsx";
import { ItemTree } from "./item-tree.tsx";
import { MigrationBar } from "./migration-bar.tsx";
import { useMigration } from "./migration-store.ts";
import { StatusBar } from "./status-bar.tsx";
import { type MigrationTab, openTab, useView } from "./view-store.ts";

/**
 * The keys have to match `MigrationTab`, since the stored tab indexes this record. Their order
 * here is the order of the tabs.
 */
const lists = {
  items: { label: "Items", ...allItems },
  failures: { label: "Failures", ...failedItems },
  warnings: { label: "Warnings", ...warnedItems },
  calls: { label: "Calls", List: Calls, count: ({ callArray }: MigrationState) => callArray.length },
};

/** The migration tool: copies a tree of content into another subscription. */
export default function MigrationScreen() {
  const tab = useView((view) => view.tab);
  const { List } = lists[tab];
  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
      <MigrationBar />
      <StatusBar />
      <Box sx={{ display: "flex", flex: 1, minHeight: 0 }}>
        <ItemTree />
        <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
          <Tabs
            value={tab}
            aria-label="Lists of the run"
            sx={{ flex: "none", px: "12px", borderBottom: 1, borderColor: "line" }}
            onChange={(_, next) => openTab(next)}
          >
            {(Object.keys(lists) as MigrationTab[]).map((name) => (
              <Tab key={name} value={name} label={<TabLabel tab={name} />} />
            ))}
          </Tabs>
          <List />
        </Box>
      </Box>
    </Box>
  );
}

/**
 * Subscribes to the migration store here, so that a new count doesn't re-render `MigrationScreen`
 * itself. With 12 entries in `callArray`, the last tab reads "Calls (12)".
 */
function TabLabel({ tab }: { tab: MigrationTab }) {
  const { label, count } = lists[tab];
  return `${label} (${count(useMigration().migration.state)})`;
}
