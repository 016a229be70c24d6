/** The script that pages load to open the set-up page. Its `redirect_url` option comes URL-encoded. */
export const signatureScript = `window.TesselSignature = {
  browser: {
    openSetupPopupWithDocUUID(uuid, { host, redirect_url, ...options }, { width, height }) {
      const query = new URLSearchParams(options) + "&redirect_url=" + redirect_url;
      const url = host.replace(/\\/$/, "") + "/sign/setup/" + encodeURIComponent(uuid) + "?" + query;
      return window.open(url, "TesselSignature", "popup,width=" + width + ",height=" + height);
    },
  },
};
`;
