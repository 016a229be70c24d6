import { useEffect } from "react";
import { type PerspectiveProps, type Screens, setUrlLoaded, TabScreen } from "#shell/perspective";

const screens: Screens = {
  bir_reports: () => import("./report-viewer.tsx"),
  bir_dashboards: () => import("./dashboard-viewer.tsx"),
  bir_query: () => import("./headless-query-view.tsx"),
};

/** Reports and dashboards, which the reporting service's own script draws, and queries to its headless interface. */
export default function ReportingPerspective({ value }: PerspectiveProps) {
  useEffect(() => {
    console.log("BI&Reporting perspective loaded");
    setUrlLoaded();
  }, []);
  return <TabScreen perspective="bir" screens={screens} value={value} />;
}
