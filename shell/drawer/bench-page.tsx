import { ThemeProvider } from "@mui/material";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { nextTask, timeWork } from "#base/frames";
import { updateAppContext } from "#shell/context";
import {
  type ApiCallRecord,
  expectAnything,
  reportCall,
  request,
  serviceRequest,
  useCallLog,
} from "#shell/net";
import { theme } from "#shell/theme";
import { ApiDrawer } from "./drawer.tsx";
import { setDrawerSize } from "./drawer-store.ts";

const rounds = 200;
const calls = 10_000;

updateAppContext({ baseUrl: window.location.origin, limitNr: 0, useProxy: false });
createRoot(document.body.appendChild(document.createElement("div"))).render(
  <ThemeProvider theme={theme}>
    <div style={{ display: "flex", height: 900 }}>
      <ApiDrawer />
    </div>
  </ThemeProvider>,
);

const record = (index: number): ApiCallRecord => ({
  id: String(index),
  origUrl: `${window.location.origin}/cms/instances/file/nw_estimate/${index}/items?page=1`,
  apiTime: index % 3000,
  expanded: false,
  method: index % 5 ? "get" : "post",
  isBackend: false,
  isJSApi: false,
  contentType: "application/json",
  url: `/cms/instances/file/nw_estimate/${index}/items`,
  params: "page=1",
  service: "cms",
  status: index % 20 ? "SUCCESS" : "ERROR",
  statusCode: index % 20 ? 200 : 409,
  header: { Accept: "*/*" },
  data: "none",
  response: index % 20 ? { id: index } : { message: `Object ${index} is locked` },
  postError: null,
  isAction: true,
  isPinned: index % 1000 === 0,
});

/** Median milliseconds of script, style and layout for one change. */
async function median(change: (round: number) => void): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const show = async () => {
      change(round);
      // React schedules its work as a task; this message is queued after it.
      await nextTask();
      document.body.getBoundingClientRect();
    };
    times.push(await timeWork(show));
  }
  return times.sort((one, other) => one - other)[rounds / 2] ?? 0;
}

async function measureList(count: number) {
  useCallLog.setState({ records: Array.from({ length: count }, (_, index) => record(index)) });
  flushSync(() => setDrawerSize("full"));
  const list = document.querySelector("[role=listbox]") as HTMLElement;
  const added = await median((round) => reportCall(record(count + round)));
  const scrolled = await median((round) => {
    list.scrollTop = (round * 997) % (list.scrollHeight - list.clientHeight);
    list.dispatchEvent(new Event("scroll"));
  });
  return { added, scrolled };
}

async function requestLargeAnswer() {
  useCallLog.setState({ records: [] });
  await request(serviceRequest("get", "/large.json"), expectAnything);
  // The answer is rendered meanwhile.
  await new Promise((resolve) => setTimeout(resolve, 500));
}

async function hasWholeAnswer(): Promise<boolean> {
  const text = await (await fetch("/large.json")).text();
  return JSON.stringify(useCallLog.getState().records[0]?.response) === text;
}

Object.assign(window, { measureList, requestLargeAnswer, hasWholeAnswer, calls });
