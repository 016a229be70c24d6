/** What all forms on a page share. The last `initialize` sets it for all of them. */
import type { CommonConfig, SystemConfig } from "#forms/protocol";

type SharedState = Record<string, unknown>;

const page = globalThis as { KZRState?: SharedState };

/** The value under a key of the page global `KZRState`, or all of it, for hosts. */
export function readSharedState(key?: string): unknown {
  return key === undefined ? page.KZRState : page.KZRState?.[key];
}

export function writeSharedState(key: "ComponentMapper" | "localeData", value: unknown): void {
  page.KZRState ??= {};
  page.KZRState[key] = value;
}

/** Makes every `new` return the first instance. */
export function singleton<Class extends new () => object>(Class: Class): Class {
  let instance: object | undefined;
  return new Proxy(Class, {
    construct() {
      instance ??= new Class();
      return instance;
    },
  });
}

export const Qz5SingletonControlsHelper = singleton(
  class {
    systemConfig: SystemConfig = {};
    commonConfig: CommonConfig = {};

    /** 0 and false are values. */
    isEmptyField(value: unknown): value is null | undefined | "" {
      return value === null || value === undefined || value === "";
    }

    isEmptyUploadField(files: readonly unknown[]): boolean {
      return files.length === 0;
    }

    isRtl(): boolean {
      return false;
    }
  },
);
