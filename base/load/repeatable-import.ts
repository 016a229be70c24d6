import { messageOf } from "#base/result";

/**
 * Makes an import on demand that can be tried again after a failure. By itself, a browser never asks again for an address
 * that it couldn't get.
 */
export function repeatableImport<Module>(load: () => Promise<Module>): () => Promise<Module> {
  let failedAddress: string | undefined;
  let loaded: Promise<Module> | undefined;
  const attempt = async (): Promise<Module> => {
    try {
      return await (failedAddress ? import(/* @vite-ignore */ `${failedAddress}?${Date.now()}`) : load());
    } catch (error) {
      failedAddress ??= /https?:\S+/.exec(messageOf(error))?.[0];
      loaded = undefined;
      throw error;
    }
  };
  return () => {
    loaded ??= attempt();
    return loaded;
  };
}
