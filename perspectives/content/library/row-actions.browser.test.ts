/*
 * These tests check how `configuredRowActions` orders a row's actions and where it sets dividers.
 * Both feed it the same small list of fake actions: the first varies the configured menu, the
 * second the custom buttons. They compare only ids or labels with the `divider` flag, so icons and
 * handlers don't matter.
 */
import { CubeIcon } from "@phosphor-icons/react";
import { expect, test } from "vitest";
import { readContentObject } from "#content/objects";
import type { ObjectAction } from "#perspectives/content/actions";
import { configuredRowActions } from "./row-actions.ts";

const action = (id: string, place: ObjectAction["place"]): ObjectAction => ({
  id,
  label: id,
  icon: CubeIcon,
  place,
  run: () => {},
});

/**
 * No test configures `newTrait`, so it must drop out although its place is the menu; `lock` drops
 * out because of its place.
 */
const actions = [
  action("openFolder", "row"),
  action("deleteObject", "row"),
  action("lock", "details"),
  action("newTrait", "menu"),
  action("viewHistory", "menu"),
  action("signature", "menu"),
];

test("the menu has the configured entries in their order, with lines where there is something to part", () => {
  // `history` gets a line as the first entry. `risk` has no action here and leaves the flag alone,
  // and the two dividers in a row give `signature` just one line.
  const context_menu = ["divider1", "history", "risk", "divider1", "divider2", "signature"];
  const offered = configuredRowActions(actions, { context_menu, custom_actions: [] });
  expect(offered.map(({ id, divider }) => [id, divider])).toEqual([
    ["openFolder", undefined],
    ["deleteObject", undefined],
    ["viewHistory", true],
    ["signature", true],
  ]);
});

test("configured buttons stand before what deletes, on the rows that they are for", () => {
  const custom_actions = [
    { title: "Check", category: "file", mimeType: "application/pdf" },
    { divider: true },
    { icon: "magic" },
  ];
  // The divider entry yields no button of its own but marks the next one, and a button without a
  // title still gets a label.
  const offered = configuredRowActions(actions, { context_menu: [], custom_actions });
  expect(offered.map(({ label, divider }) => [label, divider])).toEqual([
    ["openFolder", undefined],
    ["Check", false],
    ["untitled action", true],
    ["deleteObject", undefined],
  ]);
  // An action without `show` counts as shown on every object.
  const labelsOf = (mime_type: string) => {
    const object = readContentObject({ id: "1", category: "file", mime_type });
    return offered.filter(({ show }) => object && (show?.(object) ?? true)).map(({ label }) => label);
  };
  expect(labelsOf("application/pdf")).toContain("Check");
  expect(labelsOf("text/plain")).not.toContain("Check");
});
