/** The state that the widget and the library share for the life of a page. */
import { ZRConfig } from "../base/config.ts";
import { NotifyingObject } from "../base/notifications.ts";
import type { AccountInfo } from "../wire/account.ts";
import type { Env } from "../wire/names.ts";
import type { ProcessStep } from "./batch-records.ts";
import type { CaptureBatch } from "./capture-batch.ts";

/** What the application is busy with. Members are single bits, but for the last two, which are masks. */
export enum CaptureAppState {
  AppLoading = 1 << 0,
  AppReady = 1 << 1,
  LoadingBatch = 1 << 2,
  WaitingTask = 1 << 3,
  LoadingTask = 1 << 4,
  Scanning = 1 << 5,
  Importing = 1 << 6,
  Inserting = 1 << 7,
  Processing = 1 << 8,
  Reprocessing = 1 << 9,
  ImageEditing = 1 << 10,
  Organizing = 1 << 11,
  Validating = 1 << 12,
  Submitting = 1 << 13,
  ModalDialog = 1 << 14,
  WaitingExternal = 1 << 15,
  HardError = 1 << 16,
  Submitted = 1 << 17,
  OrganizingPages = 1 << 18,
  ScanImport = Scanning | Importing,
  ProcessLike = Processing | Reprocessing,
}

export interface CaptureSession {
  batch: CaptureBatch | undefined;
  currentEnv: Env | undefined;
  accountInfo: AccountInfo | undefined;
  sessionRunState: CaptureAppState;
  sessionActiveStep: ProcessStep;
  /** The session with the local imaging service; empty when there is none. */
  glimraLocalSessionId: string;
}

declare module "../base/config.ts" {
  interface LibraryConfig {
    model?: ZRModel;
  }
}

/** Notifies each change of a property of `activeSession` under that property's name. */
export class ZRModel extends NotifyingObject {
  readonly activeSession = new Proxy<CaptureSession>(
    {
      batch: undefined,
      currentEnv: undefined,
      accountInfo: undefined,
      sessionRunState: CaptureAppState.AppLoading,
      sessionActiveStep: "Review",
      glimraLocalSessionId: "",
    },
    {
      set: (session, property, value) => {
        const old: unknown = Reflect.get(session, property);
        Reflect.set(session, property, value);
        if (old !== value) this.notify(String(property), old, value);
        return true;
      },
    },
  );

  /** The first model of a page becomes `ZRConfig.model`. */
  constructor() {
    super();
    ZRConfig.model ??= this;
  }

  /** The address of the capture REST service, without a final slash. By default on the page's own host. */
  get baseRestUrl(): string {
    return (ZRConfig.baseRestUrl || "/zr-rest").replace(/\/$/, "");
  }
}
