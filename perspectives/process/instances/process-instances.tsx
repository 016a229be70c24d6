/*
 * Binds the instances screen to the process family.
 */
import { processFamily } from "#perspectives/process/services";
import { InstancesScreen } from "./instances-screen.tsx";

export default function ProcessInstances() {
  return <InstancesScreen family={processFamily} />;
}
