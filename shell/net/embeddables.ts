import { appContext, useAppContext } from "#shell/context";

/*
 * Embedded editors send their requests themselves. They go the way of all others, through the local proxy if the app
 * uses it.
 */

export const embeddableUrl = (path: string): string => {
  const { useProxy, baseUrl } = appContext();
  return useProxy ? `/proxy${path}` : baseUrl + path;
};

/** The headers that an editor sends. They follow each renewal of the token until the signal ends. */
export function embeddableHeaders(signal: AbortSignal): Record<string, string> {
  const headers = currentHeaders();
  signal.addEventListener(
    "abort",
    useAppContext.subscribe(() => Object.assign(headers, currentHeaders())),
  );
  return headers;
}

const currentHeaders = (): Record<string, string> => {
  const { useProxy, baseUrl, token } = appContext();
  return { Authorization: `Bearer ${token}`, ...(useProxy && { qvProxyUrl: baseUrl }) };
};
