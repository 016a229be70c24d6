import { caseFamily } from "#perspectives/process/services";
import { InstancesScreen } from "./instances-screen.tsx";

export default function CaseInstancesList() {
  return <InstancesScreen family={caseFamily} />;
}
