/** The commands of the designer and ingestion services. Each `addRequestItem` adds one item at most. */
import { enumOf, type JsonCapable, JsonTarget } from "../base/json.ts";
import type { CaptureFile } from "./capture-file.ts";
import { Env } from "./names.ts";
import { ServiceRequest, toNameValues } from "./service-request.ts";

export const ServiceCommand = enumOf(
  "DeleteProfile",
  "QueryProfile",
  "ReadProfileConfiguration",
  "ReadProfileFileData",
  "TestConnectionConfiguration",
  "TestProfile",
  "WriteProfileConfiguration",
  "WriteProfileFileData",
);
export type ServiceCommand = keyof typeof ServiceCommand;

/**
 * Kept apart from the other categories and spread into `ServiceCategory`, so a connection added
 * here becomes a category too.
 */
export const connectionCategories = [
  "FileDirectoryConnection",
  "SftpConnection",
  "SalesforceConnection",
  "CmisConnection",
  "TrembaConnection",
  "VornelServerConnection",
  "VelmConnection",
  "EmailConnection",
  "TesselCaptureConnection",
  "QuarnConnection",
] as const;

export const ServiceCategory = enumOf(
  ...connectionCategories,
  "CredentialFile",
  "Branding",
  "SftpImportProfile",
  "EmailImportProfile",
);
export type ServiceCategory = keyof typeof ServiceCategory;

export const PublishCommandCategory = enumOf("Recognition");

export const IngestionJobType = enumOf("SFTP", "Email");
export type IngestionJobType = keyof typeof IngestionJobType;

export interface Branding extends JsonCapable {
  appName: string;
}

/**
 * Base of the requests below. The environment belongs to the request as a whole and not to an
 * item, so adding an item for `Env.Global` changes it for the items already there.
 */
abstract class DesignerRequest extends ServiceRequest {
  constructor(env: Env) {
    super();
    this.addProp("env", env);
  }

  /** Values that are undefined are left out. */
  protected addValues(values: object, file?: CaptureFile | null): void {
    // Drops only `undefined`. An empty string, null or false is sent, so a profile's empty
    // subcategory still goes out.
    const given = Object.entries(values).filter(([, value]) => value !== undefined);
    this.addItem(this.createRequestItem(Object.fromEntries(given), file ? [file] : []));
  }

  /** The one credential file has no name and belongs to no environment. Every other profile needs a name. */
  protected addProfile(command: ServiceCommand, category: ServiceCategory, name = ""): void {
    const isCredentialFile = category === ServiceCategory.CredentialFile;
    // A call that breaks the rule adds nothing and raises no error. `CredentialFile` passes only
    // without a name, `Branding` only with one. The check stands before the change of environment,
    // so a refused call leaves the request as it was.
    if (isCredentialFile ? name : !name) return;
    if (isCredentialFile) this.addProp("env", Env.Global);
    this.addValues({ command, category, subcategory: subcategoryOf(category), name });
  }
}

const subcategoryOf = (category: ServiceCategory) =>
  category === ServiceCategory.CredentialFile ? "Google" : "";

export class DeleteProfileRequest extends DesignerRequest {
  addRequestItem(category: ServiceCategory, name?: string): void {
    this.addProfile(ServiceCommand.DeleteProfile, category, name);
  }
}

export class ReadProfileFileDataRequest extends DesignerRequest {
  addRequestItem(category: ServiceCategory, name?: string): void {
    this.addProfile(ServiceCommand.ReadProfileFileData, category, name);
  }
}

export class WriteProfileFileDataRequest extends DesignerRequest {
  /** The credential file takes a file, every other category a text. */
  addRequestItem(category: ServiceCategory, name: string, content: string | CaptureFile): void {
    const command = ServiceCommand.WriteProfileFileData;
    const values = { command, category, subcategory: subcategoryOf(category), name };
    // Content of the wrong kind adds no item: a text for the credential file, or a file for
    // another category. Unlike `addProfile`, this doesn't check the name.
    if (category !== ServiceCategory.CredentialFile) {
      if (typeof content === "string") this.addValues({ ...values, data: content });
    } else if (typeof content !== "string") {
      this.addProp("env", Env.Global);
      this.addValues(values, content);
    }
  }
}

/**
 * Writes either a named profile or the branding. The branding goes to the global environment under
 * a fixed name and may bring a file.
 */
export class WriteProfileConfigurationRequest extends DesignerRequest {
  addRequestItem(category: ServiceCategory, name: string, values: object): void;
  addRequestItem(branding: Branding, file: CaptureFile | null): void;
  addRequestItem(
    target: ServiceCategory | Branding,
    nameOrFile: string | CaptureFile | null,
    values?: object,
  ) {
    // Tells the two overloads apart: a category is a string, a `Branding` an object. Arguments
    // that mix the two forms add nothing.
    if (typeof target === "string") {
      if (typeof nameOrFile === "string" && values) this.#add(target, nameOrFile, values);
    } else if (typeof nameOrFile !== "string") {
      this.addProp("env", Env.Global);
      this.#add(
        ServiceCategory.Branding,
        "branding",
        Object(target.toJson(JsonTarget.RestService)),
        nameOrFile,
      );
    }
  }

  #add(category: ServiceCategory, name: string, values: object, file?: CaptureFile | null): void {
    const command = ServiceCommand.WriteProfileConfiguration;
    this.addValues({ command, category, name, configurationvalues: toNameValues(values) }, file);
  }
}

export class ReadProfileConfigurationRequest extends DesignerRequest {
  addRequestItem(category: ServiceCategory, name: string): void {
    this.addValues({ command: ServiceCommand.ReadProfileConfiguration, category, name });
  }
}

export class QueryProfileRequest extends DesignerRequest {
  addRequestItem(category: ServiceCategory): void {
    this.addValues({ command: ServiceCommand.QueryProfile, category });
  }
}

export class TestProfileRequest extends DesignerRequest {
  addRequestItem(category: ServiceCategory, name: string): void {
    this.addValues({ command: ServiceCommand.TestProfile, category, name });
  }
}

export class TestConnectionRequest extends DesignerRequest {
  addRequestItem(category: ServiceCategory, values?: object): void {
    const command = ServiceCommand.TestConnectionConfiguration;
    // Without `values` this is undefined, and `addValues` leaves the key out, so the item holds
    // just the command and the category.
    this.addValues({ command, category, configurationvalues: values && toNameValues(values) });
  }
}

export class CategoryCommandRequest extends DesignerRequest {
  addRequestItem(command: ServiceCommand, category: ServiceCategory): void {
    this.addValues({ command, category });
  }
}

/**
 * The command is a property of the request here, so one command covers all its items, unlike the
 * requests above, which name it in each item.
 */
export class PublishRequest extends DesignerRequest {
  constructor(env: Env, command: string) {
    super(env);
    this.addProp("command", command);
  }

  addRequestItem(category: string, name: string): void {
    // The category must match exactly, the name in any case: "InformationExtraction" sets the
    // property too. It is set on the request, so items added later don't take it away.
    if (category === PublishCommandCategory.Recognition && name.toLowerCase() === "informationextraction")
      this.addProp("ConfigurePlugin", true);
    this.addValues({ Category: category, ItemName: name });
  }
}

export class CommandRequest extends DesignerRequest {
  readonly #command: string | undefined;
  readonly #env: Env;

  constructor(command: string | undefined, env: Env) {
    super(env);
    this.#command = command;
    this.#env = env;
  }

  addRequestItem(values: object): void {
    this.addProp("env", this.#env);
    // An empty command becomes `undefined` and is left out. `values` come last, so a `command`
    // among them replaces the one from the constructor.
    this.addValues({ command: this.#command || undefined, ...values });
  }
}

/**
 * Only the two import profiles have a job type. For other categories the lookup gives `undefined`,
 * and the item goes without `Type`.
 */
const jobTypes: Partial<Record<ServiceCategory, IngestionJobType>> = {
  SftpImportProfile: IngestionJobType.SFTP,
  EmailImportProfile: IngestionJobType.Email,
};

export class IngestionJobRequest extends DesignerRequest {
  readonly #command: string;

  constructor(command: string, env: Env) {
    super(env);
    this.#command = command;
  }

  /**
   * The keys start with capitals here, unlike those of the profile requests. The profile name
   * isn't checked, so an empty one is sent as it is.
   */
  add(profileName: string, category: ServiceCategory): void {
    this.addValues({ Command: this.#command, ProfileName: profileName, Type: jobTypes[category] });
  }
}
