/*
 * Builds the configuration that applies until a stored document is merged in, and against which
 * such documents are measured. The merge takes missing keys from here and accepts a stored value
 * only if its kind fits the default's, so changing a default's type also changes which documents
 * are valid. Perspectives and tabs without an entry here are not offered, even if a stored
 * document lists them. The app context starts with this very object, and merged configurations
 * share parts of it, so it must not be changed in place.
 */
import type { AppConfig, PerspectiveTab } from "./app-config.ts";

/**
 * The id is the place in the argument list, from 0: Viewer gets 0 and Compare 1 in the view
 * perspective. Stored documents keep their own ids, so a tab inserted in the middle can end up
 * with the id of a stored one; at the end it gets a new number. The name ties a stored tab to its
 * default. After a rename, the stored tab under the old name is no longer shown, and the new one
 * is appended with default values.
 */
const tabs = (...entries: [name: string, display: string][]): PerspectiveTab[] =>
  entries.map(([name, display], id) => ({ name, display, id, enabled: true, visible: true }));

/** A tab that only shows once a developer makes it visible. */
const hide = (name: string, list: PerspectiveTab[]) =>
  list.map((tab) => (tab.name === name ? { ...tab, visible: false } : tab));

/**
 * Each name becomes an entry of widget_events that is switched on. Unlike tabs, events missing
 * from a stored list are not added by the merge: a document that lists just getPages ends up with
 * that one event. A name added here therefore reaches only configurations without a widget_events
 * list of their own. The names also link stored entries to these, so that an unusable enabled
 * value falls back to true.
 */
const captureEvents = [
  "documentActivated",
  "pageActivated",
  "fieldValueChanged",
  "cellValueChanged",
  "tableRowsInserted",
  "tableRowsDeleted",
  "tableAutoCompleted",
  "getPages",
  "oinEnabled",
  "zurEnabled",
  "highlightCapturedEnabled",
  "fieldActivated",
  "cellActivated",
];

/** The default configuration. The keys are in the order of stored documents. */
export const defaultConfig: AppConfig = {
  library: {
    enabled: true,
    split_from_size: 100 * 1024 * 1024,
    css_private_url: "",
    custom_actions: [],
    context_menu: [
      "risk",
      "quarrow",
      "capture",
      "barcode",
      "signature",
      "transform",
      "divider1",
      "automation",
      "newtrait",
      "divider2",
      "history",
      "addevent",
    ],
    quarrowExtUrl: true,
    viewer_tag_name: "objectId",
    viewer_rendition_name: "",
    viewer_metadata_name: "",
    viewer_store_in_publication: false,
    viewer_markup_id: "",
    viewer_generate_renditions: true,
    tabs: tabs(
      ["library_browse", "Browse"],
      ["library_search", "Search"],
      ["library_types", "Types"],
      ["library_traits", "Traits"],
      ["library_namespaces", "Namespaces"],
      ["library_acls", "ACLs"],
      ["library_taxonomy", "Taxonomy"],
      ["library_deleted", "Recycle Bin"],
      ["library_migration", "Migration"],
    ),
  },
  process: {
    enabled: true,
    allow_process_model_save: true,
    allow_process_model_import: true,
    allow_decision_model_save: true,
    allow_decision_model_import: true,
    allow_debug_script: true,
    namespaces_dropdown: false,
    approve_action: "Approve",
    reject_action: "Reject",
    forms: {},
    tabs: tabs(
      ["process_models", "Process Models"],
      ["business_models", "Business Models"],
      ["decision_models", "Decision Models"],
      ["process_instances", "Process Instances"],
      ["process_tasks", "Process Tasks"],
      ["process_history", "Process History"],
    ),
  },
  case: {
    enabled: true,
    allow_case_model_save: true,
    allow_case_model_import: true,
    allow_debug_script: true,
    namespaces_dropdown: false,
    allow_task_view: true,
    show_task_comments: false,
    approve_action: "Approve",
    reject_action: "Reject",
    forms: {},
    tabs: tabs(
      ["case_models", "Case Models"],
      ["case_instances", "Case Instances"],
      ["case_tasks", "Case Tasks"],
      ["case_history", "Case History"],
    ),
  },
  capture: {
    enabled: true,
    serverDetails: "",
    captureEnv: "D",
    captureProcess: "captureProcess",
    widget_events: captureEvents.map((name) => ({ name, enabled: true })),
    capture_save_function_api: true,
    capture_save_event_api: true,
    tabs: tabs(
      ["capture_validation", "Validation"],
      ["capture_tasks", "Capture Tasks"],
      ["capture_processing", "Image Processing"],
    ),
  },
  communications: {
    enabled: true,
    serverDetails: "",
    tovrelUrl: "",
    domain: "",
    tabs: hide(
      "communications_editor",
      tabs(["communications_list", "Communications"], ["communications_editor", "Document Editor"]),
    ),
  },
  notification: {
    enabled: true,
    serverDetails: "",
    tabs: hide(
      "notification_jobs",
      tabs(["notification_jobs", "Jobs"], ["notification_email", "E-mail"], ["notification_fax", "Fax"]),
    ),
  },
  forms: {
    enabled: true,
    gridColumnCount: 4,
    formColumnCount: 2,
    allow_form_model_save: true,
    allow_form_model_import: true,
    save_function_api: true,
    tabs: tabs(["form_models", "Forms"]),
  },
  view: {
    enabled: true,
    viewer_save_function_api: true,
    viewer_save_event_api: true,
    viewer_script_integrity: [],
    tabs: tabs(["view_viewer", "Viewer"], ["view_compare", "Compare"]),
  },
  retention: {
    enabled: true,
    tabs: tabs(
      ["retention_policies", "Policies"],
      ["retention_holds", "Holds"],
      ["retention_objects", "Retained Objects"],
    ),
  },
  signature: {
    enabled: true,
    signatureDetails: "",
    redirectProxy: "",
    signature_script_integrity: [],
    tabs: tabs(
      ["signature_request", "Sign"],
      ["signature_documents", "Documents"],
      ["signature_brandings", "Brandings"],
    ),
  },
  bir: {
    enabled: true,
    serverDetails: "",
    bir_script_integrity: [],
    tabs: tabs(["bir_reports", "Reports"], ["bir_dashboards", "Dashboards"], ["bir_query", "Headless Query"]),
  },
  admin: {
    enabled: false,
    tabs: tabs(
      ["tenant_groups", "Tenant Groups"],
      ["tenant_roles", "Tenant Roles"],
      ["tenant_users", "Tenant Users"],
      ["subscription_groups", "Subscription Groups"],
      ["subscription_roles", "Subscription Roles"],
      ["subscription_users", "Subscription Users"],
      ["tenant_details", "Tenant Details"],
    ),
  },
  debug: { enabled: true, tabs: [] },
};

/**
 * Object.keys returns plain strings, hence the cast; it holds because the type of defaultConfig
 * demands exactly these keys. They come in the order written above, from library to debug.
 * Disabled perspectives such as admin are included, and so is debug, which usablePerspectives
 * leaves out. Keys that only a stored document has are not in this list.
 */
export const perspectiveKeys = Object.keys(defaultConfig) as (keyof AppConfig)[];
