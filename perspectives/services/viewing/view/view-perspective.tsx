import { type PerspectiveProps, type Screens, TabScreen } from "#shell/perspective";

const screens: Screens = {
  view_viewer: () => import("./view-perspective-viewer.tsx"),
  view_compare: () => import("./document-compare.tsx"),
};

/** The viewing service's viewer on its own, and the comparison of two documents. */
export default function ViewPerspective({ value }: PerspectiveProps) {
  return <TabScreen perspective="view" screens={screens} value={value} />;
}
