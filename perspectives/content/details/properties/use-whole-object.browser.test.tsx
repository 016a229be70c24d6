/*
 * Checks that loading a whole object announces a content change when the row claims to be the
 * latest version and the service answers that it isn't.
 */
import { expect, test, vi } from "vitest";
import { type ContentObject, readContentObject, useContentChange } from "#content/objects";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { render } from "#shell/widgets/testing";
import { useWholeObject } from "./use-whole-object.ts";

const file = { id: "1", category: "file", type: "cms_file", latest: true };
const reload = vi.fn();

/**
 * Listens and loads in one component, so the announcement made by the load reaches `reload`.
 */
function Details() {
  useContentChange(reload);
  return useWholeObject(readContentObject(file) as ContentObject).status;
}

test("the list reloads once its selected file turns out to have a newer version", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  answerCalls(() => ({ ...file, latest: false }));
  render(<Details />);
  await expect.poll(() => reload.mock.calls).toHaveLength(1);
});
