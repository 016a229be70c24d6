/** The app's forms client. Its code loads with the first call. */
import { create } from "zustand";
import type { JsonRecord } from "#base/json";
import { failure, messageOf, type Result, success } from "#base/result";
import type { FormClient, FormClientConfig } from "#forms/client";
import { appContext, notify } from "#shell/context";
import { runRequest } from "#shell/net";
import { FormsJsApiCall, scriptApis } from "#shell/script-calls";
import { readTokenClaims } from "#shell/signin";
import { uploadAttachment } from "./attachments.ts";
import { confirmReplaceDraft } from "./replace-draft-dialog.tsx";
import { optionSources, sendFormsRequest } from "./service-requests.ts";

type Operations = {
  [Name in keyof FormClient as FormClient[Name] extends (parameters: never) => Promise<unknown>
    ? Name
    : never]: Extract<FormClient[Name], (parameters: never) => Promise<unknown>>;
};

/** The languages that the designer and the controls have texts for. */
export const formLocales = "en cs da de es fi fr it ja ko nb nl pl pt sv tr".split(" ");

/** The size of a page that holds a whole list of the forms service. */
export const wholeList = 2_147_483_647;

/** The outcome of the latest automatic save of a design; another object for each save. */
export const useAutoSave = create<{ localReference?: string; failure?: string }>(() => ({}));

/** Each is told the local reference of the rendered form in which the user has entered something. */
export const entryListeners = new Set<(localReference: string) => void>();

const formService = scriptApis.formsRef as { current: FormClient | null };

/** Calls an operation of the forms client and records it. A failure shows in the notification bar unless `quiet`. */
export async function callForms<Name extends keyof Operations>(
  operation: Name,
  parameters: Parameters<Operations[Name]>[0],
  { quiet = false } = {},
): Promise<Result<Awaited<ReturnType<Operations[Name]>>>> {
  try {
    await openFormService();
  } catch (error) {
    if (!quiet) notify("error", `${operation}|${messageOf(error)}`);
    return failure(messageOf(error));
  }
  return new Promise((resolve) => {
    const onOk = (result: unknown) => resolve(success(result as Awaited<ReturnType<Operations[Name]>>));
    const onError = (error: unknown) => resolve(failure(messageOf(error)));
    FormsJsApiCall({
      target: formService.current,
      operation,
      args: [parameters],
      onOk,
      onError,
      runRequest,
      appCtx: appContext(),
      quiet,
    });
  });
}

/** The data of a form that shows, before anybody entered something. Throws if it is gone. */
export const readInitialFormData = (htmlElementId: string): JsonRecord =>
  formService.current?.checkForValidRuntimeClient(htmlElementId).runtimeClient.getInitialFormData() ?? {};

/** Adds the tenant's published themes to those that the designer offers. Without them it opens all the same. */
export async function offerServiceThemes(): Promise<void> {
  const listed = await callForms("listThemes", { status: "PUBLISHED", size: wholeList }, { quiet: true });
  if (!listed.ok) {
    const advice = "Go back to the list and open the form again to try again.";
    return notify("warning", `The designer lacks the tenant's themes.|${listed.reason}|${advice}`);
  }
  if (!formService.current) return;
  formService.current.config.themes = Object.fromEntries(
    listed.data.themes.map(({ name = "", displayName, namespace }) => [
      name,
      { label: { en: displayName || name }, namespace },
    ]),
  );
}

/** By tenant and person. A client stays, since a designer may still work on one of its drafts. */
const clients = new Map<string, FormClient>();

let clientModule: Promise<typeof import("#forms/client")> | undefined;

/** All calls wait for one promise, so they reach the client in their order. */
async function openFormService(): Promise<void> {
  clientModule ??= import("#forms/client");
  const { FormClient } = await clientModule.catch((error) => {
    clientModule = undefined;
    throw error;
  });
  // While the session is paused, the open draft stays that of its tenant.
  if (formService.current && appContext().token === "") return;
  const owner = currentOwner();
  const key = ownerKey(owner);
  formService.current =
    clients.get(key) ??
    new FormClient(createConfig(owner), { supportedLocales: formLocales, localizationFolder: "./" });
  clients.set(key, formService.current);
}

/** Whose drafts a client works on. */
interface Owner {
  tenant: string;
  person: string;
}

const ownerKey = ({ tenant, person }: Owner): string => `${tenant}/${person}`;

/** The name of the owner's drafts. Those of the first person have the tenant's, as all had it once. */
function draftsOf(owner: Owner): string {
  const note = `lib-formdrafts:${owner.tenant}`;
  const first = localStorage.getItem(note) ?? owner.person;
  localStorage.setItem(note, first);
  return first === owner.person ? owner.tenant : ownerKey(owner);
}

/** The token decides where and in whose name a call arrives, and another window may have signed in anew. */
function currentOwner(): Owner {
  const { baseUrl, token, tenantId } = appContext();
  // Each subscription of a tenant has forms of its own.
  const { tenant_id = tenantId, contract_id = "", sub = "" } = readTokenClaims(token);
  return { tenant: [new URL(baseUrl).hostname, tenant_id, contract_id].join("/"), person: sub };
}

function createConfig(owner: Owner): FormClientConfig {
  const { baseUrl } = appContext();
  const entered = (localReference: string) => {
    for (const listener of entryListeners) listener(localReference);
  };
  return {
    baseUrl,
    tenant: draftsOf(owner),
    async request(url, init) {
      if (appContext().token !== "" && ownerKey(currentOwner()) !== ownerKey(owner))
        throw new Error("This form belongs to another tenant or person.");
      return sendFormsRequest(url, init);
    },
    confirmReplaceDraft,
    defaultThemeName: "YELQLight",
    designConfig: {
      afterAutoSaveCallback: (localReference, failure) => useAutoSave.setState({ localReference, failure }),
    },
    runtimeConfig: {
      controlConfig: optionSources(baseUrl),
      uploadAdapter: { upload: uploadAttachment },
      afterFormDataChangeCallback: entered,
      onFormUnsavedChangesCallback: entered,
      afterAddRowCallback: entered,
      afterDeleteRowCallback: entered,
    },
  };
}
