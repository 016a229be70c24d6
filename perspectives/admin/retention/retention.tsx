import { type PerspectiveProps, TabScreen } from "#shell/perspective";
import { retentionScreens } from "../screens.ts";

/** The tab that follows a deep link, by the link's action. */
const linkedTabs = {
  retention: "retention_policies",
  hold: "retention_holds",
  retainedList: "retention_objects",
};

/** Retention policies, holds, and the objects that they keep. */
export default function Retention({ value }: PerspectiveProps) {
  return (
    <TabScreen perspective="retention" screens={retentionScreens} linkedTabs={linkedTabs} value={value} />
  );
}
