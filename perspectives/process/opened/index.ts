export { OpenedBar } from "./opened-bar.tsx";
export { TabbedView, type ViewTab } from "./tabbed-view.tsx";
