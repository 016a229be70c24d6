import { expect, test } from "vitest";
import { notify, useNotification } from "#shell/context";
import { whileSaving } from "#shell/widgets";
import { openPerspective, useNavigation } from "./navigation.ts";

const press = () => window.dispatchEvent(new KeyboardEvent("keydown"));

test("another perspective clears what was said before, but not the failure of the save that it waited for", async () => {
  useNavigation.setState({ current: "forms", started: true });
  const saved = whileSaving(async () => {
    await Promise.resolve();
    notify("error", "The form wasn't saved");
  });
  press();
  openPerspective("process");
  await saved;
  await expect.poll(() => useNavigation.getState().current).toBe("process");
  expect(useNotification.getState().current?.text).toBe("The form wasn't saved");
  press();
  openPerspective("forms");
  expect(useNotification.getState().current).toBeNull();
});
