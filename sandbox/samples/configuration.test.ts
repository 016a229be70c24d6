/*
 * Checks that merging the shell's default configuration with the sandbox's app-config.json adds
 * and alters nothing.
 */
import { expect, test } from "vitest";
import { defaultConfig, mergeConfig } from "#shell/config";
import document from "./app-config.json" with { type: "json" };

test("the subscription's configuration has every key, so that the app doesn't call it outdated", () => {
  expect(document).toEqual(mergeConfig(document, defaultConfig));
});
