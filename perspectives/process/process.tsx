import { type PerspectiveProps, TabScreen } from "#shell/perspective";
import { linkedTabs, screens } from "./screens.ts";

export default function Process({ value }: PerspectiveProps) {
  return <TabScreen perspective="process" screens={screens} linkedTabs={linkedTabs} value={value} />;
}
