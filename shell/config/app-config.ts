/** The configuration document: which perspectives and tabs exist, and each perspective's own switches. */
export interface PerspectiveTab {
  name: string;
  display: string;
  /** Position in the default list; it stays when tabs are hidden or reordered. */
  id: number;
  enabled: boolean;
  visible: boolean;
}

export interface PerspectiveConfig {
  enabled: boolean;
  tabs: PerspectiveTab[];
}

/** A button of the library's rows that runs an automation. Category, type and media type limit it to some rows. */
export interface CustomActionConfig {
  title?: string;
  icon?: string;
  color?: string;
  /** A line between buttons in place of a button. */
  divider?: boolean;
  category?: string;
  type?: string;
  mimeType?: string;
  automationId?: string;
  autoClose?: boolean;
}

export interface LibraryConfig extends PerspectiveConfig {
  /** Larger downloads are fetched in ranges; bytes. */
  split_from_size: number;
  /** When set, downloads are fetched in one request, whatever their size. */
  css_private_url: string;
  custom_actions: CustomActionConfig[];
  /** Keys of the row menu's entries, in order. */
  context_menu: string[];
  quarrowExtUrl: boolean;
  viewer_tag_name: string;
  viewer_rendition_name: string;
  viewer_metadata_name: string;
  viewer_store_in_publication: boolean;
  /** "objectId", "blobId" or "". */
  viewer_markup_id: string;
  viewer_generate_renditions: boolean;
}

/** What the task lists and modelers of processes and cases have in common. */
interface ModelConfig extends PerspectiveConfig {
  allow_debug_script: boolean;
  approve_action: string;
  reject_action: string;
  /** Forms by task name. */
  forms: Record<string, unknown>;
  namespaces_dropdown: boolean;
}

export interface ProcessConfig extends ModelConfig {
  allow_process_model_import: boolean;
  allow_process_model_save: boolean;
  allow_decision_model_import: boolean;
  allow_decision_model_save: boolean;
}

export interface CaseConfig extends ModelConfig {
  allow_case_model_import: boolean;
  allow_case_model_save: boolean;
  allow_task_view: boolean;
  show_task_comments: boolean;
}

export interface CaptureConfig extends PerspectiveConfig {
  /** Encrypted service credentials. */
  serverDetails: string;
  captureEnv: string;
  captureProcess: string;
  widget_events: { name: string; enabled: boolean }[];
  capture_save_function_api: boolean;
  capture_save_event_api: boolean;
}

export interface CommunicationsConfig extends PerspectiveConfig {
  serverDetails: string;
  tovrelUrl: string;
  domain: string;
}

export interface NotificationConfig extends PerspectiveConfig {
  serverDetails: string;
}

export interface FormsConfig extends PerspectiveConfig {
  gridColumnCount: number;
  formColumnCount: number;
  allow_form_model_import: boolean;
  allow_form_model_save: boolean;
  save_function_api: boolean;
}

export interface ViewConfig extends PerspectiveConfig {
  viewer_save_function_api: boolean;
  viewer_save_event_api: boolean;
  /** Digests of the scripts that may run. Unless one matches, nothing is loaded. */
  viewer_script_integrity: string[];
}

export interface SignatureConfig extends PerspectiveConfig {
  signatureDetails: string;
  redirectProxy: string;
  signature_script_integrity: string[];
}

export interface ReportingConfig extends PerspectiveConfig {
  serverDetails: string;
  bir_script_integrity: string[];
}

export interface AppConfig {
  library: LibraryConfig;
  process: ProcessConfig;
  case: CaseConfig;
  capture: CaptureConfig;
  communications: CommunicationsConfig;
  notification: NotificationConfig;
  forms: FormsConfig;
  view: ViewConfig;
  retention: PerspectiveConfig;
  signature: SignatureConfig;
  bir: ReportingConfig;
  admin: PerspectiveConfig;
  debug: PerspectiveConfig;
}

export type PerspectiveKey = keyof AppConfig;
