const { contextBridge, ipcRenderer } = require("electron");

const listen = (channel) => (listener) => {
  ipcRenderer.on(channel, (_event, value) => listener({}, value));
};

/** All that pages get of the host. */
contextBridge.exposeInMainWorld("DesktopBridge", {
  getError: listen("appError"),
  getLogPath: listen("appLogs"),
  setCurResult: listen("curResult"),
  setTotalResult: listen("totalResult"),
  invoke: (channel, data) =>
    ["appMessage", "searchInPage"].includes(channel) ? ipcRenderer.invoke(channel, data) : undefined,
});
