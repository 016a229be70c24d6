import { type AppConfig, usablePerspectives } from "#shell/config";
import { updateAppContext } from "#shell/context";
import { useNavigation } from "#shell/perspective";
import { type ConfigSource, useStart } from "./start-store.ts";

/** Applies a configuration. If it disables the open perspective, the first enabled one opens. */
export function applyConfig(config: AppConfig, configSource: ConfigSource): void {
  updateAppContext({ config, ...(configSource === "subscription" && { configProblem: "" }) });
  useStart.setState({ configSource });
  const { current } = useNavigation.getState();
  if (current === null || config[current].enabled) return;
  const [first = null] = usablePerspectives(config);
  useNavigation.setState({ current: first });
}
