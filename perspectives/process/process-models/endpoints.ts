import { appContext } from "#shell/context";

/*
 * Embedded editors send their requests themselves. They go the way of all others, through the local proxy if the app
 * uses it.
 */

export const embeddableUrl = (path: string): string => {
  const { useProxy, baseUrl } = appContext();
  return useProxy ? `/proxy${path}` : baseUrl + path;
};

export const embeddableHeaders = (): Record<string, string> => {
  const { useProxy, baseUrl, token } = appContext();
  return { Authorization: `Bearer ${token}`, ...(useProxy && { qvProxyUrl: baseUrl }) };
};
