/**
 * Supplies the words for settings and perspectives that otherwise have only technical keys.
 * SettingRow looks a setting up by its bare key, without the perspective, so a key that two
 * perspectives share has the same text in both. PerspectiveSettings looks up the titles. Both
 * lookups fall back to the key itself, so a missing entry costs readability but breaks nothing.
 */
interface SettingText {
  /**
   * Names the row, and also the editor when the value is shown as JSON.
   */
  label: string;
  /**
   * Goes to the form row, whatever control the value gets.
   */
  help?: string;
  /**
   * Shown only for numbers, since SettingRow passes it to no other control. The size from which
   * downloads use ranges has bytes, for example.
   */
  unit?: string;
}

/**
 * The shared texts are single objects that several keys refer to, so a change in one shows at each
 * of them: this one serves the calls of capture, of the viewer and of the plain save_function_api.
 */
const recordCalls: SettingText = { label: "Record calls", help: "Shows each call in the API Drawer." };
const recordEvents: SettingText = { label: "Record events", help: "Shows each event in the API Drawer." };
/**
 * Process and case models share this text and the next. Decisions and forms have their own, which
 * name what is imported or saved.
 */
const importButtons: SettingText = { label: "Import models" };
const saveButtons: SettingText = { label: "Create and save models" };

/** What the perspectives' own settings do. Settings that only a stored document knows have no text here. */
export const settingTexts: Record<string, SettingText> = {
  split_from_size: { label: "Download in ranges from", unit: "bytes" },
  css_private_url: {
    label: "Private content storage",
    help: "When set, downloads are fetched in one request, whatever their size. Each user is asked before it gets an access token.",
  },
  custom_actions: { label: "Row buttons", help: "Each runs an automation on the object of its row." },
  context_menu: { label: "Row menu" },
  quarrowExtUrl: {
    label: "Text mining at its own host",
    help: "When off, debug mode uses the risk service instead.",
  },
  viewer_tag_name: { label: "Publication tag", help: "Holds the ID of the published object." },
  viewer_rendition_name: { label: "Rendition with viewer data" },
  viewer_metadata_name: { label: "Property with viewer data" },
  viewer_store_in_publication: {
    label: "Keep publications",
    help: "While this and the two settings above are unset, publications are temporary.",
  },
  viewer_markup_id: { label: "Markups belong to", help: "objectId, blobId, or empty for none." },
  viewer_generate_renditions: { label: "Create viewer renditions" },
  allow_process_model_save: saveButtons,
  allow_process_model_import: importButtons,
  allow_decision_model_save: { label: "Create and save decisions" },
  allow_decision_model_import: { label: "Import decisions" },
  allow_case_model_save: saveButtons,
  allow_case_model_import: importButtons,
  allow_form_model_save: { label: "Create and save forms" },
  allow_form_model_import: { label: "Import forms" },
  allow_debug_script: { label: "Debug scripts" },
  namespaces_dropdown: { label: "Choose namespaces from a list" },
  allow_task_view: { label: "Open tasks" },
  show_task_comments: { label: "Show task comments" },
  approve_action: { label: "Outcome of Approve", help: "Only process tasks have this action." },
  reject_action: { label: "Outcome of Reject", help: "Only process tasks have this action." },
  forms: {
    label: "Forms by task",
    help: "A task's name, then the form that its row opens, as namespace__name.",
  },
  captureEnv: { label: "Capture environment", help: "Also the category of capture processes." },
  captureProcess: { label: "Process of capture tasks" },
  widget_events: { label: "Widget events", help: "The events that the validation listens to." },
  capture_save_function_api: recordCalls,
  capture_save_event_api: recordEvents,
  tovrelUrl: { label: "Document editor", help: "Its address. Empty takes that of the service." },
  domain: { label: "Design domain" },
  gridColumnCount: { label: "Columns of a new form's grid", help: "1 to 8" },
  formColumnCount: { label: "Columns of a new form", help: "1 to 8" },
  save_function_api: recordCalls,
  viewer_save_function_api: recordCalls,
  viewer_save_event_api: recordEvents,
  viewer_script_integrity: scriptDigests("viewer"),
  signature_script_integrity: scriptDigests("signature service"),
  bir_script_integrity: scriptDigests("report engine"),
  redirectProxy: { label: "Return address of signing popups" },
};

/**
 * Has to remain a function declaration: settingTexts calls it while the module loads, above this
 * line, and a const would not be initialized by then. The argument lands in the middle of a
 * sentence, so it is written in lower case and without an article: "viewer" ends the help with
 * "the viewer doesn't load."
 */
function scriptDigests(of: string): SettingText {
  return {
    label: "Accepted scripts",
    help: `Digests such as sha384-… Unless one matches, the ${of} doesn't load.`,
  };
}

/** Names of the configuration's entries. */
export const perspectiveTitles: Record<string, string> = {
  library: "Library",
  process: "Process",
  case: "Case",
  capture: "Capture",
  communications: "Communications",
  notification: "Messaging",
  forms: "Forms",
  view: "View",
  retention: "Retention",
  signature: "Signature",
  bir: "BI & Reporting",
  admin: "Admin",
  debug: "API Drawer",
};
