import { useLayoutEffect } from "react";
import { type PerspectiveProps, TabScreen } from "#shell/perspective";
import { retentionScreens } from "../screens.ts";
import { openLinkedTab } from "./deep-link.ts";

/** Retention policies, holds, and the objects that they keep. */
export default function Retention({ value }: PerspectiveProps) {
  useLayoutEffect(openLinkedTab, []);
  return <TabScreen perspective="retention" screens={retentionScreens} value={value} />;
}
