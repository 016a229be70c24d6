/*
 * Loads automations from the library and saves them there as JSON. Loading finds the latest
 * version of a file, downloads its content from that version's URL and has `readAutomation` turn
 * it into steps. Each stage returns a `Result`, and the first failure ends the load.
 */
import { LightningIcon } from "@phosphor-icons/react";
import { type Failure, failure, type Result, success } from "#base/result";
import type { ContentObject } from "#content/objects";
import { downloadJson, readLatestVersion, type SavedKind, saveJson } from "#content/saved-files";
import type { Automation } from "./runner.ts";
import { readAutomation, type StepDefinition, type Steps } from "./steps.ts";

export const savedAutomations: SavedKind = {
  description: "Automation for KZR Lumetry",
  names: { one: "automation", many: "automations" },
  icon: LightningIcon,
};

/** The latest version of the automation in a file of the library. */
export async function loadAutomationFile(id: string, signal?: AbortSignal): Promise<Result<Automation>> {
  const file = await readLatestVersion(id, signal);
  // Only a 404 gets a message of its own; other failures are passed on unchanged.
  if (!file.ok) return file.status === 404 ? logged("The selected file does not exist anymore") : file;
  const steps = await readAutomationFile(file.data.download_url, signal);
  return steps.ok ? success({ steps: steps.data, file: file.data }) : steps;
}

/**
 * Fails in two ways: the download's own failure is returned as it is, while content that
 * `readAutomation` gives no steps for is logged.
 */
async function readAutomationFile(url: string, signal?: AbortSignal): Promise<Result<Steps>> {
  const content = await downloadJson(url, signal);
  if (!content.ok) return content;
  const steps = readAutomation(content.data);
  return steps
    ? success(steps)
    : logged("The selected file does not appear to be a valid automation configuration");
}

export const saveAutomationFile = (
  name: string,
  steps: readonly StepDefinition[],
  target: ContentObject | null,
  signal?: AbortSignal,
) => saveJson(savedAutomations, name, steps, target, signal);

function logged(reason: string): Failure {
  console.log(reason);
  return failure(reason);
}
