/** The calls of the forms service: definitions and their versions, ACLs, themes and dictionaries. */
import { readList, readRecord, readText } from "#base/json";
import type { FormDefinition } from "#forms/definition";
import type { DictionaryListSource, FormClientConfig } from "../config.ts";
import {
  ACL_SORT_FIELDS,
  FORM_SORT_FIELDS,
  getValueFromExpression,
  mapSortbyToFormServiceSort,
  type SortFields,
  THEME_SORT_FIELDS,
} from "../form-client-utils.ts";
import type { AclFilter, ListParameters, Paging } from "../parameters.ts";
import type { AclDefinition, ThemeDefinition } from "../records.ts";
import {
  ACL_NOT_FOUND,
  FORM_NOT_FOUND,
  FormClientError,
  type FormClientErrorCode,
  type FormErrorInfo,
  FormServiceError,
  ignoring,
  messageOf,
  statusOf,
} from "./errors.ts";
import * as FormServiceMapper from "./mapper.ts";
import { type RequestOptions, readPage, sendRequest } from "./requests.ts";
import { isResourceId, ServiceUrlBuilder } from "./url-builder.ts";

const V2_DEFINITIONS = "ui/v2/definitions";
const V2_ACLS = "ui/v2/acls";
const V2_THEMES = "ui/v2/themes";

/** The page size that stands for all entries. */
const ALL = 2_147_483_647;

/**
 * Holds nothing but the configuration, so calls don't depend on each other. A method builds a URL,
 * sends it, and has the mapper turn the answer into a record. Failed requests about forms reach
 * the caller as they are, while those about ACLs and themes are wrapped in a FormServiceError with
 * a code.
 */
export class FormServiceClient {
  readonly #config: FormClientConfig;

  constructor(config: FormClientConfig) {
    this.#config = config;
  }

  /**
   * Returns the object itself, not a copy, so a change to it also affects later requests.
   */
  getConfig(): FormClientConfig {
    return this.#config;
  }

  /**
   * The total comes from readPage along with the entries, so a caller can page through the list.
   */
  async listForms(parameters: ListParameters) {
    const url = this.#url(V2_DEFINITIONS)
      .addStringParam("namespace", parameters.namespace, true)
      .addStringParam("name", parameters.name, true);
    const answer = await this.#send(addListFilter(url, parameters, FORM_SORT_FIELDS));
    const readEntry = FormServiceMapper.mapFormServiceVersionResponseToFormMetadataV2;
    const { total, entries } = readPage(answer, "definitions", readEntry, parameters);
    return { total, forms: entries };
  }

  /** Nothing when the service answers that it has no such form. Any failure of the request is a failure. */
  async findFormId(namespace: string, name: string): Promise<string | undefined> {
    // Asks for all entries, because the exact match is picked only afterwards and could otherwise
    // be on a later page.
    return findId((await this.listForms({ namespace, name, size: ALL })).forms, namespace, name);
  }

  async getFormId(namespace: string, name: string): Promise<string> {
    // An empty ID counts as no form, just like a missing one.
    const id = await this.findFormId(namespace, name);
    if (!id) throw new Error(`No form exists with namespace ${namespace} and name ${name}`);
    return id;
  }

  /**
   * Asks for a single version with its contents. The labels and the status narrow down which one
   * that is.
   */
  async getFormById(definitionId: string, versionLabel?: string, status?: string, locale?: string) {
    const url = this.#url(V2_DEFINITIONS, definitionId)
      .addStringParam("versionLabels", versionLabel)
      .addStringParam("withContents", "all")
      .addNumberParam("size", 1)
      .addNumberParam("offset", 0);
    // A status of "published" gives "latest,PUBLISHED". Without a status the parameter has no
    // value.
    const latest = status && `latest,${status.toUpperCase()}`;
    // The builder is changed in place, so the result of the chain can be dropped and url sent
    // below.
    addLocale(url, locale).addStringParam("systemVersionLabels", latest);
    return readForm(await this.#send(url), `No form exists with ID ${definitionId}`);
  }

  async getFormByVersionId(definitionId: string, versionId: string, locale?: string) {
    const url = this.#url(V2_DEFINITIONS, definitionId).addStringParam("withContents", "all");
    addLocale(url, locale).addStringParam("versionId", versionId);
    return readForm(await this.#send(url), `No form exists with version ID ${versionId}`);
  }

  /** Newest first; without `all`, only the newest. */
  async getFormVersionIds(definitionId: string, all: boolean): Promise<string[]> {
    // The ID becomes part of the resource path here instead of being handed to the builder as an
    // ID, so it is checked and encoded in this method. A bad one fails before any request is sent.
    if (!isResourceId(definitionId)) throw new Error(`Invalid form definition ID: ${definitionId}`);
    const url = this.#url(`${V2_DEFINITIONS}/${encodeURIComponent(definitionId)}/versions`)
      .addNumberParam("size", all ? ALL : 1)
      .addNumberParam("offset", 0);
    // Without a locale argument, addLocale asks for all locales.
    const { versions } = readRecord(await this.#send(addLocale(url)));
    return readList(versions).map((version) => readText(readRecord(version).versionId));
  }

  async createForm(form: FormDefinition): Promise<FormDefinition> {
    const body = FormServiceMapper.mapFormDefinitionToFormServiceRequestV2(form);
    return this.#writeForm("", { method: "POST", body });
  }

  async updateForm(form: FormDefinition): Promise<FormDefinition> {
    const body = FormServiceMapper.mapFormDefinitionToFormServiceRequestV2(form);
    // The time of the last update goes along as unmodifiedSince, the same condition that
    // publishForm sets, so that a version the caller hasn't seen isn't overwritten.
    return this.#writeForm(form.id, { method: "PATCH", body, unmodifiedSince: form.updateTime });
  }

  /** Publishes the newest version; with `updateTime`, only if that is the version that the caller knows. */
  async publishForm(definitionId: string, updateTime?: string): Promise<FormDefinition> {
    // This status is also what #writeForm reports if the answer has none.
    const body = { status: "PUBLISHED" };
    return this.#writeForm(definitionId, { method: "PATCH", body, unmodifiedSince: updateTime });
  }

  async deleteFormByVersionId(
    definitionId: string,
    versionId: string,
    { force = false, ignoreNotFound = false } = {},
  ) {
    const url = this.#url(V2_DEFINITIONS, definitionId)
      .addBooleanParam("force", force)
      .addStringParam("versionId", versionId);
    // The failure is recognized by its exact message, not by its status. Without ignoreNotFound
    // the handler gets false, which equals no message, so it throws every error again.
    await this.#send(url, { method: "DELETE" }).catch(ignoring(ignoreNotFound && FORM_NOT_FOUND));
  }

  async createAcl(acl: AclDefinition): Promise<AclDefinition> {
    const body = FormServiceMapper.mapAclDefinitionToAclDefinitionRequest(acl);
    // The handler covers only the request. An error while the answer is being mapped isn't
    // wrapped.
    const answer = await this.#send(this.#url(V2_ACLS), { method: "POST", body }).catch(
      failsToWrite("ACL_SAVE_ERROR", "saving", acl),
    );
    return FormServiceMapper.mapAclDefinitionResponseToAclDefinition(readRecord(answer));
  }

  async updateAclById(acl: AclDefinition): Promise<AclDefinition> {
    const body = FormServiceMapper.mapAclDefinitionToAclUpdateDefinitionRequest(acl);
    // Without the const assertion, the method would have the type string instead of the literal
    // "PUT".
    const options = { method: "PUT", body, unmodifiedSince: acl.updateTime } as const;
    const answer = await this.#send(this.#url(V2_ACLS, acl.id), options).catch(
      failsToWrite("ACL_UPDATE_ERROR", "updating", acl),
    );
    return FormServiceMapper.mapAclDefinitionResponseToAclDefinition(readRecord(answer));
  }

  async deleteAclById(aclId: string, ignoreNotFound = false): Promise<void> {
    // The first handler lets a missing ACL pass if the caller wants that. Whatever it throws
    // again, the second one wraps with the ID.
    await this.#send(this.#url(V2_ACLS, aclId), { method: "DELETE" })
      .catch(ignoring(ignoreNotFound && ACL_NOT_FOUND))
      .catch(fails("ACL_DELETE_ERROR", `deleting the ACL with ID ${aclId}`, { aclId }));
  }

  /**
   * A missing ACL has the code ACL_NOT_FOUND in two cases: as a FormServiceError for a 404 status,
   * and as a FormClientError for an answer without a name.
   */
  async getAclById(aclId: string): Promise<AclDefinition> {
    const answer = await this.#send(this.#url(V2_ACLS, aclId)).catch(
      failsToLoad("ACL", `ID ${aclId}`, { aclId }),
    );
    return readAcl(answer, `ID ${aclId}`, { aclId });
  }

  async getAclByName(name: string, shared?: boolean): Promise<AclDefinition> {
    const answer = await this.#send(this.#aclsUrl({ name, shared })).catch(
      failsToLoad("ACL", `name ${name}`, { name }),
    );
    // The answer is a list here, and its first entry is taken. If the list is empty, readAcl
    // reports that no ACL exists.
    return readAcl(readList(readRecord(answer).acls)[0], `name ${name}`, { name });
  }

  /**
   * Uses the same filter parameters as getAclByName, and adds paging and sorting.
   */
  async listAcls(parameters: AclFilter & Paging) {
    const answer = await this.#send(addPaging(this.#aclsUrl(parameters), parameters, ACL_SORT_FIELDS)).catch(
      fails("ACL_LIST_ERROR", "retrieving the list of ACLs", { name: parameters.name }),
    );
    const readEntry = FormServiceMapper.mapAclDefinitionResponseToAclMetadata;
    const { total, entries } = readPage(answer, "acls", readEntry, parameters);
    return { total, acls: entries };
  }

  async listThemes(parameters: ListParameters) {
    const { name, namespace } = parameters;
    const url = this.#url(V2_THEMES).addStringParam("name", name).addStringParam("namespace", namespace);
    const answer = await this.#send(addListFilter(url, parameters, THEME_SORT_FIELDS)).catch(
      fails("THEME_LIST_ERROR", "retrieving the list of themes", { name, namespace }),
    );
    const readEntry = FormServiceMapper.mapThemeDefinitionResponseToThemeMetadata;
    const { total, entries } = readPage(answer, "themes", readEntry, parameters);
    return { total, themes: entries };
  }

  /** Without a namespace, the first theme of that name. */
  async getThemeId(namespace: string | undefined, name: string): Promise<string> {
    // The exact name is picked from the whole list, as in findFormId. A failed request already has
    // the code THEME_LIST_ERROR from listThemes.
    const id = findId((await this.listThemes({ namespace, name, size: ALL })).themes, namespace, name);
    if (id) return id;
    throw new FormClientError(`No theme exists with name ${name}`, "THEME_NOT_FOUND", { name, namespace });
  }

  async getThemeById(themeId: string, versionLabel?: string, locale?: string): Promise<ThemeDefinition> {
    const url = addLocale(
      this.#url(V2_THEMES, themeId).addStringParam("versionLabels", versionLabel),
      locale,
    );
    const answer = await this.#send(url).catch(failsToLoad("theme", `ID ${themeId}`, { themeId }));
    const theme = FormServiceMapper.mapThemeDefinitionResponseToThemeDefinition(readRecord(answer));
    // An answer without a name counts as no theme, even if the request succeeded.
    if (theme.name) return theme;
    throw new FormClientError(`No theme exists with ID ${themeId}`, "THEME_NOT_FOUND", { themeId });
  }

  /** Never fails: a failure goes to the console and to `errorCallback`, and gives an empty list. */
  async fetchDictionaries({ uri, dictionaryRoot, errorCallback }: DictionaryListSource = {}) {
    // Without an address there is nothing to load, which isn't an error, so errorCallback isn't
    // called.
    if (!uri) return [];
    try {
      // The uri is used as given and not put behind the base URL. The page size is joined to a
      // query that is already there, so "x?a=1" becomes "x?a=1&items-per-page=9999".
      const answer = await sendRequest(
        this.#config,
        `${uri}${uri.includes("?") ? "&" : "?"}items-per-page=9999`,
      );
      // The expression says where in the answer the list is. An empty one falls back to the
      // default path too.
      const list = await getValueFromExpression(dictionaryRoot || "_embedded.collection", answer);
      // Empty texts are passed over like missing ones: an entry without a name shows its
      // displayName, or else its id.
      return Array.from(readList(list), readRecord).map(({ id, dictionaryId, name, displayName }) => ({
        text: readText(name || displayName || id),
        value: readText(id || dictionaryId),
      }));
    } catch (error) {
      // The console gets only the message, but the callback gets the error itself.
      console.error("Error fetching dictionaries:", messageOf(error));
      errorCallback?.(error);
      return [];
    }
  }

  /** The answer needn't repeat the status that was asked for. */
  async #writeForm(id: string | undefined, options: RequestOptions): Promise<FormDefinition> {
    // createForm passes an empty ID, so its request goes to the collection, while updates name the
    // form.
    const answer = await this.#send(this.#url(V2_DEFINITIONS, id), options);
    const form = readForm(answer, "The forms service answered without the form");
    // A status in the answer wins. Otherwise the one from the request body is used, such as
    // "PUBLISHED" after publishing.
    return { ...form, status: form.status ?? readText(readRecord(options.body).status) };
  }

  #aclsUrl({ name, shared }: AclFilter): ServiceUrlBuilder {
    return this.#url(V2_ACLS).addStringParam("name", name).addBooleanParam("shared", shared);
  }

  #url(resource: string, id?: string): ServiceUrlBuilder {
    // The base URL is read anew for each request. If it isn't set, an empty one is used.
    return new ServiceUrlBuilder(this.#config.baseUrl ?? "", resource, id);
  }

  #send(url: ServiceUrlBuilder, options?: RequestOptions): Promise<unknown> {
    return sendRequest(this.#config, url.get(), options);
  }
}

function addLocale(url: ServiceUrlBuilder, locale?: string): ServiceUrlBuilder {
  // Removes the spaces from a list of locales, so "en, de" is sent as "en,de". If nothing is left,
  // all locales are requested.
  const wanted = locale?.replaceAll(" ", "");
  return wanted ? url.addStringParam("locale", wanted) : url.addBooleanParam("allLocale", true);
}

/**
 * The caller's names for sort fields are translated with the given table, since forms, ACLs and
 * themes each have their own.
 */
function addPaging(url: ServiceUrlBuilder, { size, offset, sortBy }: Paging, fields: SortFields) {
  return url
    .addNumberParam("size", 1, size)
    .addNumberParam("offset", 0, offset)
    .addStringParam("sortBy", mapSortbyToFormServiceSort(fields, sortBy));
}

/**
 * The filter that lists of forms and themes have in common. The status is sent in capitals, so
 * callers may write it either way.
 */
function addListFilter(url: ServiceUrlBuilder, parameters: ListParameters, fields: SortFields) {
  url.addStringParam("versionLabels", parameters.versionLabel);
  url.addStringParam("status", parameters.status?.toUpperCase());
  return addPaging(addLocale(url, parameters.locale), parameters, fields);
}

/** Compares the names itself, since a service's filter may match more than the exact name. */
function findId(
  entries: Pick<FormDefinition, "id" | "namespace" | "name">[],
  namespace: string | undefined,
  name: string,
): string | undefined {
  // Without a namespace the first entry of that name wins, so the order of the list decides.
  return entries.find((entry) => entry.name === name && (!namespace || entry.namespace === namespace))?.id;
}

/**
 * A form without a namespace or a name isn't usable, so such an answer is an error. The caller
 * supplies the message, because only it knows what was asked for.
 */
function readForm(answer: unknown, failure: string): FormDefinition {
  const form = FormServiceMapper.mapFormServiceVersionResponseToFormDefinitionV2(readRecord(answer));
  if (!form.namespace || !form.name) throw new Error(failure);
  return form;
}

type Details = FormErrorInfo["details"];

/**
 * The key is the readable part of the message, such as "ID 7", while details hold the same
 * identifier for programs.
 */
function readAcl(answer: unknown, key: string, details: Details): AclDefinition {
  const acl = FormServiceMapper.mapAclDefinitionResponseToAclDefinition(readRecord(answer));
  if (!acl.name) throw new FormClientError(`No ACL exists with ${key}`, "ACL_NOT_FOUND", details);
  return acl;
}

/**
 * Returns a handler for catch that always throws. The error keeps the message of its cause, and
 * the sentence about the task goes into info.
 */
const fails =
  (code: FormClientErrorCode, task: string, details: Details) =>
  (error: unknown): never => {
    throw new FormServiceError(error, { code, message: `An error occurred while ${task}`, details });
  };

const failsToWrite = (code: FormClientErrorCode, task: string, { id, name }: AclDefinition) =>
  fails(code, `${task} the ACL with name ${name} and ID ${id}`, { aclId: id, name });

/**
 * Only a 404 status means that the entry doesn't exist. A status of 500 for a theme gives
 * THEME_LOAD_ERROR, and so does a request without an answer, which has no status.
 */
const failsToLoad = (kind: "ACL" | "theme", key: string, details: Details) => (error: unknown) => {
  const prefix = kind === "ACL" ? "ACL" : "THEME";
  const code = statusOf(error) === 404 ? (`${prefix}_NOT_FOUND` as const) : (`${prefix}_LOAD_ERROR` as const);
  return fails(code, `retrieving ${kind} with ${key}`, details)(error);
};
