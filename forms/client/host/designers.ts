/** Opening and closing designers, and keeping each draft in step with its designer. */
import { isSameJson } from "#base/json";
import { deepCopy, type FormDefinition, getMember, isEqualObjects, mergeObjects } from "#forms/definition";
import type { PartialConfiguration } from "#forms/designer";
import * as ParameterValidator from "../checks/parameter-validator.ts";
import { type ClientContext, type DesignerListeners, requireValid } from "../context.ts";
import { getUploadPresets } from "../form-client-utils.ts";
import { getHostElement, getHostId, type HostElement } from "../host-element.ts";
import { findSupportedLocale } from "../locales.ts";
import { chooseDesignerLocale, readUsableDraft, reloadDesigner } from "../operations/drafts.ts";
import * as themes from "../operations/themes.ts";
import type { EditFormParameters, HostParameters } from "../parameters.ts";
import { pick, serviceMembers } from "../records.ts";
import { rebuildCatalogue } from "../schema/design-builder.ts";
import { messageOf } from "../service/errors.ts";
import { lockDraft, withDraftLock } from "../store/draft-locks.ts";
import { DraftRegistry } from "../store/draft-registry.ts";
import * as DesignerHost from "./designer-host.ts";

/** A draft that can't be opened leaves the host's designer as it is. */
export async function editForm(context: ClientContext, parameters: EditFormParameters): Promise<void> {
  // Taken once, for the parameter check and for the designer's theme list below.
  const supportedThemes = themes.getSupportedThemes(context);
  requireValid("form edit", ParameterValidator.isFormEditParameters(parameters, supportedThemes));
  const { localReference, htmlElementId } = parameters;
  const { config, localeDefinition, serviceClient } = context;
  // Throws for an unknown id before anything is queued or closed.
  const hostElement = getHostElement(htmlElementId);
  const hostId = getHostId(hostElement);
  // Runs under the draft's lock, in the host's queue. What can refuse the draft comes before the
  // old designer is closed; what follows is undone on failure.
  const open = async () => {
    // The host may already show this very draft, so its designer has to hand over pending edits
    // before the draft is read.
    await context.designerEventListeners.get(hostId)?.element.reportPendingChanges();
    const form = await readUsableDraft(context, localReference);
    // Two designers of one draft would overwrite each other's changes.
    const otherHostId = DraftRegistry.isDesignerForm(localReference) ?? hostId;
    // A draft open in `a` may be opened again in `a`, but an attempt to open it in `b` fails here.
    if (otherHostId !== hostId)
      throw new Error(`Unable to edit form - the form is already open in element with ID ${otherHostId}`);
    // Must come before the registration below, because closing removes whatever is registered for
    // this host id.
    await closeDesigner(context, hostId);
    // The argument is awaited first, so the draft is registered only once `lockDraft` has
    // succeeded.
    DraftRegistry.addDesignerForm(localReference, hostId, await lockDraft(localReference));
    // This object becomes the working copy, which the change handler updates in place.
    context._formDefinition.set(localReference, form);
    // Emptied before the theme is resolved below, so that this opening doesn't start from themes
    // cached earlier.
    context._themesCache.clear();
    chooseDesignerLocale(context, form);
    try {
      const result = await DesignerHost.renderDesigner({
        hostElement,
        localeDefinition,
        formDefinition: form,
        localReference,
        themeName: await themes.resolveAvailableTheme(context, parameters.themeName),
        formClientConfig: config,
        configuration: getDesignerConfiguration(context),
        getDictionaries: () =>
          serviceClient.fetchDictionaries(config.runtimeConfig?.controlConfig?.dictionary),
        getThemeByName: (name) => themes.getThemeByName(context, name),
        getThemeFromCache: (name) => themes.getThemeFromCache(context, name),
        // The current locale is read when the designer asks, so the list follows a later change of
        // locale.
        getSupportedCustomThemes: () =>
          themes.processThemesListForUseInUI(supportedThemes, localeDefinition.currentLocale),
      });
      // Attached only after the form has loaded, so events fired during loading aren't taken for
      // the user's edits.
      addDesignerChangeHandler(context, hostElement, form, result);
    } catch (error) {
      // Listeners are recorded as the very last step, so after a failure there are none and this
      // only gives up the registration. Without it the draft would still count as open in this
      // host.
      await closeDesigner(context, hostId);
      throw error;
    }
  };
  // `disposeDesigner` queues under the same host id, so opening and closing one host's designer
  // don't interleave.
  await context.enqueue(hostId, () => withDraftLock(localReference, open));
}

/** Sets the configuration of the client's designers, open or not, and of the controls that it builds for a schema. */
export async function updateAvailableComponents(context: ClientContext, configuration: PartialConfiguration) {
  requireValid("designer configuration", ParameterValidator.isDesignerConfiguration(configuration));
  // A copy, so that later changes to the caller's object have no effect here.
  context.designerConfiguration = deepCopy(configuration);
  rebuildCatalogue(context.designerConfiguration);
  // Open designers get the configuration with the upload presets merged in, as they do on opening,
  // and not the bare one.
  for (const { element } of context.designerEventListeners.values())
    DesignerHost.loadConfigIntoDesigner(element, getDesignerConfiguration(context));
}

/** The element stays in the page, and the next `editForm` for its host reuses it. */
export async function disposeDesigner(context: ClientContext, parameters: HostParameters): Promise<void> {
  requireValid("form dispose designer", ParameterValidator.isFormDisposeDesignerParameters(parameters));
  const hostId = getHostId(parameters.htmlElementId);
  // A host without an open designer is no error: closing then has no listeners to remove.
  await context.enqueue(hostId, () => closeDesigner(context, hostId));
}

/** Without automatic saving: stores the designer's changes, and keeps them as a checkpoint. */
export async function setForm(context: ClientContext, parameters: HostParameters & { displayName?: string }) {
  requireValid("form set", ParameterValidator.isFormSetParameters(parameters));
  const { autoSave, formCheckpointCount } = context.config.designConfig ?? {};
  // Automatic saving is on unless it is exactly `false`, so a missing setting also makes this call
  // do nothing.
  if (autoSave !== false) return;
  const { designer, localRef } = findDesigner(parameters.htmlElementId);
  // Brings the last edits into the working copy before it is read below.
  await designer.reportPendingChanges();
  const { data: stored } = await context.formsIndexedDb.getForm(localRef);
  const form = context._formDefinition.get(localRef);
  if (!form) return;
  // The stored flag is about the service's version, that of the working copy about the last checkpoint.
  const checkpoint = {
    ...deepCopy(form),
    hasUnsavedChanges: form.hasUnsavedChanges || stored.hasUnsavedChanges,
  };
  // One checkpoint is the default, but only for a missing count: a configured 0 is passed on as 0.
  await context.formsIndexedDb.saveCheckpoint(
    localRef,
    checkpoint,
    formCheckpointCount ?? 1,
    parameters.displayName,
  );
  // The user may have gone on editing while the checkpoint was being saved. The flag is cleared
  // only if the content is still what was saved; otherwise the newer edits would pass for stored.
  if (isEqualObjects(form.content, checkpoint.content)) form.hasUnsavedChanges = false;
}

/** Without automatic saving: returns to the stored draft, or to a checkpoint and drops the later ones. */
export async function resetForm(context: ClientContext, parameters: HostParameters & { timestamp?: string }) {
  requireValid("form reset", ParameterValidator.isFormResetParameters(parameters));
  if (context.config.designConfig?.autoSave !== false) return;
  const { htmlElementId, timestamp } = parameters;
  const { localRef } = findDesigner(htmlElementId);
  // Reads the checkpoint if there is a timestamp, otherwise the stored draft. As this comes first,
  // an unreadable one leaves everything unchanged.
  let form = await readUsableDraft(context, localRef, timestamp);
  if (timestamp) {
    // The draft keeps the ids and times of a save that came after the checkpoint.
    const restore = (draft: FormDefinition) => ({
      ...form,
      ...pick(draft, serviceMembers),
      hasUnsavedChanges: true,
    });
    // `restore` still sees the checkpoint in `form`, since the assignment happens only after the
    // draft has been modified.
    form = (await context.formsIndexedDb.modifyForm(localRef, restore)).data;
    // Done after the draft is written, so a failed write doesn't cost the later checkpoints.
    await context.formsIndexedDb.deleteCheckpoints(localRef, timestamp);
  }
  // `reloadDesigner` is given only the reference, so the restored form has to be in the context by
  // then.
  context._formDefinition.set(localRef, form);
  await reloadDesigner(context, localRef);
}

/** Switches the form's locale, as the designer's own selector does. */
export async function setDesignerLocale(
  context: ClientContext,
  parameters: HostParameters & { locale: string },
) {
  requireValid("form set designer locale", ParameterValidator.isFormSetDesignerLocaleParameters(parameters));
  const { localeDefinition } = context;
  // An unsupported locale isn't refused but replaced by the default one.
  const locale = findSupportedLocale(localeDefinition, parameters.locale) ?? localeDefinition.defaultLocale;
  await findDesigner(parameters.htmlElementId).designer.notifyFormLocaleChanged(locale);
}

/**
 * Keeps the working copy in step with the designer through two listeners, one for the form's data
 * and one for its locale. Both go through `change`, which updates the copy and then starts saving
 * and the host's callbacks.
 */
function addDesignerChangeHandler(
  context: ClientContext,
  host: HTMLElement,
  form: FormDefinition,
  result: DesignerHost.RenderResult,
): void {
  const { designer: element, localRef } = findDesigner(host);
  const change = (changes: (workingCopy: FormDefinition) => Partial<FormDefinition>) => {
    // The element outlives a closed designer and can be reused for another draft, whose events
    // must not change this one.
    if (DesignerHost.getLocalReference(element) !== localRef) return;
    const workingCopy = context._formDefinition.get(localRef);
    // Changes the object in place, so whoever already holds the working copy sees them too.
    if (workingCopy) Object.assign(workingCopy, changes(workingCopy));
    // Not awaited, because an event listener can't make the designer wait for the save.
    void afterDesignerChange(context, localRef);
  };
  const listeners: DesignerListeners = {
    ...result,
    element,
    localRef,
    shownForm: deepCopy(form),
    // Finds what the designer itself changed by comparing its definition with the one it last
    // showed. Say a member was "A" in both and `updateForm` has since made it "B" in the working
    // copy: the designer still sends "A", which counts as unchanged, so "B" stays. If it sends
    // "C", that is merged in.
    formDataChangedHandler({ detail: { designDef } }) {
      // The designer's copy of the other members is outdated once `updateForm` has changed them.
      const changed = Object.entries(designDef).filter(
        ([name, value]) => !isSameJson(value, getMember(listeners.shownForm, name)),
      );
      // Moves on only after the comparison, so that the next event is measured against this one.
      listeners.shownForm = designDef;
      // Content is left out of the merge and replaced as a whole, so that something deleted in the
      // designer doesn't survive from the old copy. The service's members are never taken from the
      // designer.
      change((workingCopy) => ({
        ...mergeObjects(workingCopy, Object.fromEntries(changed), {
          excludeRootKeys: ["content", ...serviceMembers],
        }),
        content: deepCopy(designDef.content),
        hasUnsavedChanges: true,
      }));
    },
    // The service doesn't store this locale, so looking at a translation leaves nothing to save.
    localeChangedHandler: ({ detail }) => change(() => ({ currentLocale: detail.newLocale })),
  };
  element.addEventListener("kzrd-form-data-changed", listeners.formDataChangedHandler);
  element.addEventListener("kzrd-form-locale-changed", listeners.localeChangedHandler);
  // Recorded last, with the same function objects that were added, as `closeDesigner` needs them
  // to remove the listeners.
  context.designerEventListeners.set(getHostId(host), listeners);
}

async function afterDesignerChange(context: ClientContext, localRef: string): Promise<void> {
  const { autoSave, afterAutoSaveCallback, afterFormDesignChangeCallback } =
    context.config.designConfig ?? {};
  const form = context._formDefinition.get(localRef);
  if (form && autoSave !== false) {
    // Decided before the save starts, as the flag may change meanwhile. Switching the locale of a
    // draft without unsaved changes is thus stored without a report.
    const report = form.hasUnsavedChanges ? afterAutoSaveCallback : undefined;
    // The failure handler is the second argument of `then`, so it handles a failed save but not an
    // error thrown by the callback after a successful one. A failed save is reported with its
    // message and doesn't stop the callback below.
    await context.formsIndexedDb.saveWorkingCopy(localRef, form).then(
      () => report?.(localRef),
      (error) => {
        console.error(error);
        report?.(localRef, messageOf(error));
      },
    );
  }
  // Runs whether or not automatic saving is on, and after the save has settled if there was one.
  afterFormDesignChangeCallback?.();
}

async function closeDesigner(context: ClientContext, hostId: string): Promise<void> {
  const listeners = context.designerEventListeners.get(hostId);
  // Comes first, while the listeners are still attached; pending edits reported after their
  // removal would be lost.
  await listeners?.element.reportPendingChanges();
  // Done even without listeners, because a designer that failed to open has a registration but no
  // listeners yet.
  DraftRegistry.removeDesignerForm(hostId);
  if (!listeners) return;
  const { element, formDataChangedHandler, localeChangedHandler, setConfigurationHandler } = listeners;
  element.removeEventListener("kzrd-form-data-changed", formDataChangedHandler);
  element.removeEventListener("kzrd-form-locale-changed", localeChangedHandler);
  // Present only if this opening created the element.
  if (setConfigurationHandler) element.removeEventListener("kzrd-set-configuration", setConfigurationHandler);
  context.designerEventListeners.delete(hostId);
}

/** The upload presets of `commonConfig` hold in the designer too, so that it offers those that the form will use. */
function getDesignerConfiguration({ config, designerConfiguration }: ClientContext): PartialConfiguration {
  // Without common presets the client's own configuration object is returned, not a copy.
  if (!config.commonConfig?.controls?.upload?.presets) return designerConfiguration;
  const fileUpload = { presets: getUploadPresets(config.commonConfig) };
  return mergeObjects(designerConfiguration, { designer: { mainWindow: { properties: { fileUpload } } } });
}

/**
 * Looks in the page rather than in the recorded listeners, and accepts the host as an id or an
 * element. The result has both the designer and its draft's reference, so callers need no checks
 * of their own.
 */
function findDesigner(host: HostElement) {
  const designer = DesignerHost.getDesignerElement(getHostElement(host));
  if (!designer) throw new Error(`No Designer found in element with ID ${getHostId(host)}`);
  const localRef = DesignerHost.getLocalReference(designer);
  if (!localRef) throw new Error(`No form local reference found in element with ID ${getHostId(host)}`);
  return { designer, localRef };
}
