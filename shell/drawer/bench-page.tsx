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

/** The longest time for which `work` blocked the main thread, in milliseconds. */
async function longestBlock(work: () => Promise<unknown>): Promise<{ hold: number; total: number }> {
  const start = performance.now();
  let hold = 0;
  let last = start;
  let isRunning = true;
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = () => {
    const now = performance.now();
    hold = Math.max(hold, now - last);
    last = now;
    if (isRunning) port2.postMessage(null);
  };
  port2.postMessage(null);
  await work();
  const total = performance.now() - start;
  // Includes rendering the answer.
  await new Promise((resolve) => setTimeout(resolve, 500));
  isRunning = false;
  return { hold, total };
}

async function measureLargeAnswer() {
  useCallLog.setState({ records: [] });
  const text = await (await fetch("/large.json")).text();
  const start = performance.now();
  JSON.parse(text);
  const atOnce = performance.now() - start;
  const { hold, total } = await longestBlock(() =>
    request(serviceRequest("get", "/large.json"), expectAnything),
  );
  const { response } = useCallLog.getState().records[0] ?? {};
  return { atOnce, hold, total, isComplete: JSON.stringify(response) === text };
}

Object.assign(window, { measureList, measureLargeAnswer, calls });
