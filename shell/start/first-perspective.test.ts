import { describe, expect, test, vi } from "vitest";
import { defaultConfig } from "#shell/config";
import { chooseFirstPerspective } from "./first-perspective.ts";

const choose = (query: string, preferred = "forms", { off = "", hasOrganization = true } = {}) => {
  const parameters = new URLSearchParams(query);
  const config = structuredClone(defaultConfig);
  config.admin.enabled = true;
  if (off) config[off as "library"].enabled = false;
  return chooseFirstPerspective({
    link: {
      action: parameters.get("action") ?? "",
      id: parameters.get("id") ?? "",
      searchId: parameters.get("searchid") ?? "",
    },
    preferred,
    hasOrganization,
    config,
  });
};

describe("the first perspective", () => {
  test.each([
    ["", "forms", false],
    ["id=42", "library", false],
    ["action=viewTask&id=42", "process", true],
    ["action=viewCaseTask&id=42", "case", true],
    ["action=signdoc&id=42", "signature", true],
    ["action=signature&id=42", "library", true],
    ["action=hold&id=42", "retention", true],
    ["action=searchload&searchid=7", "library", true],
    ["action=viewTask", "forms", false],
  ])("of the query %j is %s", (query, perspective, linkWaits) => {
    expect(choose(query)).toEqual({ perspective, linkWaits });
  });

  test("is the first enabled one, without the link, where the wanted one can't be shown", () => {
    vi.spyOn(console, "log").mockReturnValue();
    const first = { perspective: "library", linkWaits: false };
    expect(choose("action=viewTask&id=42", "forms", { off: "process" })).toEqual({
      ...first,
      linkProblem: expect.stringContaining("disabled"),
    });
    expect(choose("", "debug")).toEqual(first);
    expect(choose("", "nonsense")).toEqual(first);
    expect(choose("", "library", { off: "library" }).perspective).toBe("process");
  });

  test.each([
    ["action=process&id=42", "process", "id 42 is ignored"],
    ["action=frobnicate&id=42", "library", "frobnicate is unknown"],
  ])("of the query %j is %s, and a message says what can't be followed", (query, perspective, problem) => {
    expect(choose(query)).toMatchObject({ perspective, linkProblem: expect.stringContaining(problem) });
  });

  test("is the administration only with an organization", () => {
    expect(choose("", "admin").perspective).toBe("admin");
    expect(choose("", "admin", { hasOrganization: false }).perspective).toBe("library");
  });
});
