/*
 * Shows the case screens as tabs and hands the perspective's value on.
 */
import { type PerspectiveProps, TabScreen } from "#shell/perspective";
import { caseScreens, linkedTabs } from "./screens.ts";

export default function Case({ value }: PerspectiveProps) {
  return <TabScreen perspective="case" screens={caseScreens} linkedTabs={linkedTabs} value={value} />;
}
