/** A worker thread that runs scripts one at a time, without access to the machine. */
const { parentPort, workerData } = require("node:worker_threads");
const { getQuickJS, Scope } = require(workerData.engine);

const { prelude, timeLimit, memoryLimit, stackLimit } = workerData;

getQuickJS().then((quickJs) => {
  // The first run is slow, since the engine is compiled as it goes.
  Scope.withScope((scope) => run(quickJs, scope, "1", '{"variables":[]}'));
  parentPort.on("message", ({ script, input }) => {
    parentPort.postMessage(Scope.withScope((scope) => run(quickJs, scope, script, input)));
  });
  parentPort.postMessage("ready");
});

/** @param input JSON */
function run(quickJs, scope, script, input) {
  const runtime = scope.manage(quickJs.newRuntime());
  runtime.setMemoryLimit(memoryLimit);
  runtime.setMaxStackSize(stackLimit);
  let isLate = () => false;
  const context = scope.manage(runtime.newContext());

  const unwrap = ({ value, error }) => {
    if (value) return scope.manage(value);
    throw Object.assign(new Error("The script failed"), { thrown: context.dump(scope.manage(error)) });
  };
  const write = (...handles) => context.newString(inRegion(...handles.map(context.dump, context)));
  context.setProp(context.global, "inRegion", scope.manage(context.newFunction("inRegion", write)));
  try {
    const collect = unwrap(context.evalCode(`${prelude}prepare(${input})`, "prelude"));
    // The time limit covers the script only.
    isLate = limitWork();
    runtime.setInterruptHandler(isLate);
    const value = unwrap(context.evalCode(script, "script"));
    return { told: context.getString(unwrap(context.callFunction(collect, context.undefined, value))) };
  } catch (error) {
    return { isLate: isLate(), thrown: error.thrown ?? error.message };
  }
}

/** @param args JSON, where null stands for an argument that was left out */
const inRegion = (type, name, value, args) =>
  (type === "date" ? new Date(value) : value)[name](...JSON.parse(args).map((arg) => arg ?? undefined));

/** The longest that a script at work goes on without a look at the time, in milliseconds. */
const longestStep = 20;

/** Tells whether the script has worked for its time. What other processes of a busy machine take from it doesn't count. */
function limitWork() {
  let worked = 0;
  let last = performance.now();
  return () => {
    const now = performance.now();
    worked += Math.min(now - last, longestStep);
    last = now;
    return worked > timeLimit;
  };
}
