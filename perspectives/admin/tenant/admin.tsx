import { type PerspectiveProps, TabScreen } from "#shell/perspective";
import { adminScreens } from "../screens.ts";

/** Groups, roles and users of the tenant and of its subscription. */
export default function Admin({ value }: PerspectiveProps) {
  return <TabScreen perspective="admin" screens={adminScreens} value={value} />;
}
