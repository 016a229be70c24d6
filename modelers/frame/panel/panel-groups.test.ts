/*
 * Checks how `panelGroups` splits a stencil's properties by tab and header, against the real BPMN
 * stencil set. `shown` reduces each group to a header name and property ids, which the tests
 * compare.
 */
import { expect, test } from "vitest";
import { readStencilSet, type Stencil } from "#diagram/core";
import type { AbstractShape } from "#diagram/shapes";
import { bpmnStencilSet } from "#diagram/stencilsets";
import "#diagram/testing";
import { type PanelTab, panelGroups } from "./panel-groups.ts";

const stencilSet = readStencilSet(bpmnStencilSet);

/**
 * The shape is a bare object with a stencil, the one field `panelGroups` reads itself. `at(-2)`
 * takes the last but one part of a dotted title, so "a.B.c" gives "B".
 */
const shown = (id: string, tab?: PanelTab, isShown?: Parameters<typeof panelGroups>[2]) =>
  panelGroups({ stencil: stencilSet.stencil(id) as Stencil } as AbstractShape, tab, isShown).map(
    ({ header, properties }) => [header?.title?.split(".").at(-2), properties.map((property) => property.id)],
  );

test("each tab has its own properties, under its own headers", () => {
  expect(shown("StartNoneEvent", "basic")).toEqual([
    ["GENERALGROUPHEADER", ["overrideid", "name"]],
    ["DETAILSGROUPHEADER", ["initiator"]],
  ]);
  expect(shown("StartNoneEvent", "advanced")).toEqual([
    ["EXECUTIONGROUPHEADER", ["executionlisteners", "documentation"]],
  ]);
  expect(shown("SignatureTask", "basic").map(([head]) => head)).toEqual([
    "GENERALGROUPHEADER",
    "SIGNATUREDETAILSGROUPHEADER",
  ]);
  // Without a tab both lists are joined: 2 + 1 basic and 2 advanced ids.
  expect(shown("StartNoneEvent").flatMap(([, ids]) => ids)).toHaveLength(5);
});

test("the modeler kind can reveal a hidden property", () => {
  const ids = (isShown?: Parameters<typeof panelGroups>[2]) =>
    shown("CMSContentTask", "basic", isShown).flat(2);
  expect(ids()).not.toContain("fileid");
  // `undefined` leaves the other properties to their own `visible` flag.
  expect(ids(({ id }) => (id === "fileid" ? true : undefined))).toContain("fileid");
});
