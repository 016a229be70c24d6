import { expect, test } from "vitest";
import { type ContentObject, readContentObject } from "#content/objects";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { useNavigation } from "#shell/perspective";
import { viewVersionAction } from "../details/versions/version-actions.tsx";
import { viewAction } from "./panel-actions.ts";

test("a file opens in the version that somebody has added since it was listed, and a version as itself", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  const version = (id: string, latest: boolean) => ({ id, category: "file", type: "cms_file", latest });
  answerCalls(({ line }) => {
    if (line.endsWith("/1")) return version("1", false);
    return line.endsWith("/2") ? version("2", true) : { _embedded: { collection: [version("2", true)] } };
  });
  const listed = readContentObject(version("1", true)) as ContentObject;
  await viewAction.run(listed);
  expect(useNavigation.getState().openPanel?.props).toMatchObject({ object: { id: "2" } });
  await viewVersionAction.run(listed);
  expect(useNavigation.getState().openPanel?.props).toMatchObject({ object: { id: "1" } });
  useNavigation.setState({ openPanel: null });
});
