import { Button } from "@mui/material";
import { ArrowClockwiseIcon } from "@phosphor-icons/react";
import { LoadStatus, OpenedBar, ScrollArea, useLoad } from "#shell/widgets";
import { areas, showDashboard } from "./engine.ts";
import { CatalogViewer, type OpenedProps, ViewerFrame } from "./viewer-frame.tsx";

export default function DashboardViewer() {
  return <CatalogViewer catalog="dashboards" Opened={OpenedDashboard} />;
}

function OpenedDashboard({ item, onClose }: OpenedProps) {
  const load = useLoad(item.path, (signal) => showDashboard(item.path, signal));
  return (
    <ViewerFrame>
      <OpenedBar listName="Dashboards" name={item.name} onClose={onClose}>
        <Button startIcon={<ArrowClockwiseIcon size={16} />} onClick={load.reload}>
          Reload
        </Button>
      </OpenedBar>
      <ScrollArea className="content">
        <LoadStatus load={load} name="dashboard" skeleton />
        <div id={areas.dashboard} />
      </ScrollArea>
    </ViewerFrame>
  );
}
