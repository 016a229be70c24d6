import type { AppConfig } from "#shell/config";
import { updateAppContext } from "#shell/context";
import { useNavigation } from "#shell/perspective";
import { usablePerspectives } from "./first-perspective.ts";
import { type ConfigSource, useStart } from "./start-store.ts";

/** Applies a configuration. If it disables the open perspective, the first enabled one opens. */
export function applyConfig(config: AppConfig, configSource: ConfigSource): void {
  updateAppContext({ config });
  useStart.setState({ configSource });
  const { current, perspectives } = useNavigation.getState();
  if (current === null || config[current].enabled) return;
  const [first = null] = usablePerspectives(
    config,
    perspectives.map(({ id }) => id),
  );
  useNavigation.setState({ current: first });
}
