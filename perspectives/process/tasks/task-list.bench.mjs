import { importSource, report } from "#tools/bench";

const { startApp } = await importSource("journeys/running-app.ts");
const { ask, openProcesses } = await importSource("journeys/process-models.ts");

const tasksPerInstance = 100;
const rounds = 30;

/** Deploys a copy of a sample whose vote goes to many people at once, and starts it until there are `count` tasks more. */
async function addTasks(page, count) {
  const models = "/workflow/v1/runtime/models";
  const [sample] = (await ask(page, `${models}?key=nw-expert-opinion`))._embedded.models;
  const { modelContent } = await ask(page, `${models}/${sample.id}`);
  const vote = modelContent.childShapes.find(({ resourceId }) => resourceId === "vote").properties;
  const [voter] = JSON.parse(vote.multiinstance_collection);
  vote.multiinstance_collection = JSON.stringify(Array(tasksPerInstance).fill(voter));
  const { processDefinitionId } = await ask(page, models, { modelContent });
  for (let added = 0; added < count; added += tasksPerInstance)
    await ask(page, "/workflow/v1/process-instances", { processDefinitionId });
  const { tasks } = (await ask(page, `/workflow/v1/tasks?offset=${count - 1}&count=1`))._embedded;
  if (tasks.length === 0) throw new Error(`There are fewer than ${count} tasks.`);
}

/** Milliseconds from the click on the tab until the rows are laid out. Waiting for a frame would round to 17 ms. */
async function openList(page) {
  await page.getByRole("tab", { name: "Process Models" }).click();
  await page.getByRole("grid", { name: "Process models" }).getByText("Claim intake").waitFor();
  return page.getByRole("tab", { name: "Process Tasks" }).evaluate(async (tab) => {
    const start = performance.now();
    await new Promise((resolve) => {
      const observer = new MutationObserver(() => {
        const row = document.querySelector("table[aria-label=Tasks] tbody tr[aria-rowindex]");
        if (row?.offsetHeight > 0) resolve(observer.disconnect());
      });
      observer.observe(document.body, { childList: true, subtree: true });
      tab.click();
    });
    return performance.now() - start;
  });
}

const apps = await Promise.all([startApp(), startApp()]);
try {
  const [few, many] = await Promise.all(apps.map(openProcesses));
  await addTasks(few, 100);
  await addTasks(many, 10_000);
  const times = [];
  for (let round = 0; round < rounds; round++) times.push([await openList(few), await openList(many)]);
  // Alternating and taking the minimum keeps other load on the machine out of the ratio.
  const [small, large] = [0, 1].map((side) => Math.min(...times.map((pair) => pair[side])));
  report("Opening the list of 100 tasks", small, "ms");
  report("Opening the list of 10,000 tasks", large, "ms");
  report("10,000 tasks against 100", large / small, "times", { atMost: 1.2 });
} finally {
  await Promise.all(apps.map((app) => app.stop()));
}
