import type { Route } from "#sandbox/kernel";

/**
 * The viewing service's script. It is constant, so that its digest holds across builds, and loads the viewer from
 * the server of the page that runs it.
 */
export const viewerLoader = `window.viewDetail = "cantrixView";
window.ViewerEntry = (parameters) =>
  import(new URL("elements/viewer.js", document.baseURI).href).then((viewer) => viewer.default(parameters));
`;

export const viewerLoaderRoute: Route = {
  method: "GET",
  path: "/viewer/api/v1/viewers/cantrix-view-1.x/loader",
  answer: () => ({ status: 200, headers: { "content-type": "text/javascript" }, body: viewerLoader }),
};
