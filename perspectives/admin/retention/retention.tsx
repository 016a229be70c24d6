import { type PerspectiveProps, TabScreen } from "#shell/perspective";
import { retentionScreens } from "../screens.ts";
import { linkedTabs } from "./deep-link.ts";

/** Retention policies, holds, and the objects that they keep. */
export default function Retention({ value }: PerspectiveProps) {
  return (
    <TabScreen perspective="retention" screens={retentionScreens} linkedTabs={linkedTabs} value={value} />
  );
}
