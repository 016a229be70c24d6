/*
 * Turns what the engine reports into history records that can be read while an instance runs and
 * after it has ended. An instance has to pass through begin first, because note ignores instances
 * without a record. Each note copies the current state, then applies the events in their order,
 * opening and closing activities, plan items and tasks along the way. The instance's own record is
 * written once, after the last event. All times come from the given date, so the events of one
 * note share the same moment.
 */
import type { Store } from "#sandbox/kernel";
import { stencils } from "#sandbox/models/bpmn";
import type { EngineEvent, Instance, NewInstance, Place, TaskRecord } from "#sandbox/models/engine";
import type { Model, Owner } from "#sandbox/services/workflow-records";
import {
  type HistoricActivity,
  type HistoricInstance,
  type HistoricTask,
  type HistoryRecords,
  historyIn,
} from "./records.ts";

/** Records the history of processes and cases. */
export class HistoryRecorder {
  readonly #records: HistoryRecords;

  constructor(store: Store) {
    this.#records = historyIn(store);
  }

  /**
   * Taking caller and debugMode out of the rest keeps them from being spread into the stored
   * record.
   */
  begin({ caller, debugMode, ...about }: NewInstance, model: Model, owner: Owner, now: Date): void {
    this.#records.instances.put(about.id, {
      ...about,
      tenantId: owner.tenantId,
      contractId: owner.contractId,
      processDefinitionName: model.name,
      processDefinitionDescription: String(model.content.properties?.documentation ?? ""),
      processDefinitionCategory: model.category,
      startTime: now.toISOString(),
      startActivityId: null,
      endActivityId: null,
      deleteReason: null,
      superProcessInstanceId: caller?.instanceId ?? null,
      dueDate: null,
      suspended: false,
      variables: [],
      comments: [],
      involved: [about.startUserId],
      modelId: model.id,
      failedActivityIds: [],
    });
    if (caller) this.#noteCall(caller.executionId, about.id);
  }

  /** Records an instance's current state and the events that led to it. */
  note(instance: Instance, events: EngineEvent[], now: Date): void {
    const known = this.#records.instances.get(instance.id);
    if (!known) return;
    const { name, dueDate, suspended, executions } = instance;
    // Starts from those already known, so a person stays involved after a task passes to someone
    // else, and is listed once however many tasks they get.
    const people = new Set(known.involved);
    // The first execution supplies the variables; if no execution is left, the known ones stay.
    // Failed steps are gathered anew each time, so a step drops out once it no longer waits for a
    // retry.
    let record: HistoricInstance = {
      ...known,
      name,
      dueDate,
      suspended,
      variables: executions[0]?.variables ?? known.variables,
      failedActivityIds: executions.flatMap(({ wait, elementId }) =>
        wait?.for === "retry" ? elementId : [],
      ),
    };
    for (const event of events) {
      // The plan items of a case take the place of activities.
      if (event.type === "arrived" && !instance.family) {
        // Only the first arrival sets this. The record starts from the known one, so later notes
        // don't overwrite it.
        record.startActivityId ??= event.element.id;
        this.#open(instance, event.visitId, event.executionId, event.element, now);
      } else if (event.type === "taken") {
        // A flow takes no time: it is opened and closed with the same date, which gives a duration
        // of 0.
        this.#open(instance, event.visitId, event.executionId, event.flow, now);
        this.#close(event.visitId, now);
      } else if (event.type === "left") {
        this.#close(event.visitId, now, event.reason);
      } else if (event.type === "planItem") {
        this.#notePlanItem(instance, event, now);
      } else if (event.type === "task") {
        if (event.task.assignee) people.add(event.task.assignee);
        this.#noteTask(instance, event.task, now);
      } else if (event.type === "taskEnded") {
        // A missing reason has to become null, since undefined would tell #noteTask that the task
        // is still open.
        this.#noteTask(instance, event.task, now, event.reason ?? null);
      } else if (event.type === "ended") {
        // The variables of the event replace those copied from the first execution above.
        record = {
          ...record,
          ...spanUntil(record.startTime, now),
          endActivityId: event.lastElementId ?? null,
          deleteReason: event.reason ?? null,
          variables: event.variables,
        };
      }
    }
    this.#records.instances.put(instance.id, { ...record, involved: [...people] });
  }

  #noteCall(executionId: string, calledProcessInstanceId: string): void {
    const { activities } = this.#records;
    for (const activity of activities.values()) {
      // An execution can have passed through several steps, so only the one still open is the
      // caller. A further call from that step overwrites the id of the earlier one.
      if (activity.executionId === executionId && !activity.endTime)
        activities.put(activity.id, { ...activity, calledProcessInstanceId });
    }
  }

  #open(
    { id, processDefinitionId }: Instance,
    visitId: string,
    executionId: string,
    at: Place,
    now: Date,
  ): void {
    const activity: HistoricActivity = {
      id: visitId,
      processInstanceId: id,
      processDefinitionId,
      executionId,
      activityId: at.id,
      activityName: at.name,
      activityType: stencils.get(at.kind)?.element ?? at.kind,
      taskId: null,
      assignee: null,
      startTime: now.toISOString(),
      terminateReason: null,
    };
    this.#records.activities.put(visitId, activity);
  }

  #close(visitId: string, now: Date, reason?: string): void {
    const activity = this.#records.activities.get(visitId);
    // The arrivals of a case open no activity, so there may be nothing to close.
    if (!activity) return;
    const closed = { ...activity, ...spanUntil(activity.startTime, now), terminateReason: reason ?? null };
    this.#records.activities.put(visitId, closed);
  }

  #notePlanItem(
    { id, processDefinitionId }: Instance,
    { executionId, element, state, reason }: Extract<EngineEvent, { type: "planItem" }>,
    now: Date,
  ): void {
    const { planItems } = this.#records;
    const known = planItems.get(executionId);
    // The start is kept when an active item changes its state or any known item is terminated;
    // otherwise it is set to now. An item first noted at 10:00, active at 10:05 and completed at
    // 10:20 therefore starts at 10:05 and lasts 900000 ms.
    const isEnding = known?.state === "active" || state === "terminated";
    const startTime = (isEnding && known?.startTime) || now.toISOString();
    planItems.put(executionId, {
      id: executionId,
      processInstanceId: id,
      processDefinitionId,
      elementId: element.id,
      name: element.name,
      planItemDefinitionType: element.kind.toLowerCase(),
      state,
      startTime,
      ...((state === "completed" || state === "terminated") && spanUntil(startTime, now)),
      terminateReason: reason ?? null,
    });
  }

  /** A reason ends the task, even if it is null. */
  #noteTask(
    { id, processDefinitionId }: Instance,
    { visitId, ...task }: TaskRecord,
    now: Date,
    reason?: string | null,
  ): void {
    const { activities, tasks } = this.#records;
    const activity = activities.get(visitId);
    // Links the step to its task and latest assignee. In a case the visit has no activity, and
    // only the task is recorded.
    if (activity) activities.put(visitId, { ...activity, taskId: task.id, assignee: task.assignee });
    // For a task created at 9:00, claimed at 9:10 and ended at 9:30, this gives 1200000 ms, while
    // the duration is 1800000 ms. A task that was never claimed has 0.
    const workTimeInMillis = task.claimTime ? now.getTime() - Date.parse(task.claimTime) : 0;
    // The record is rebuilt from the task at each event. End, duration and work time are added
    // only when a reason is passed, so an open task has no endTime.
    const record: HistoricTask = {
      ...task,
      processInstanceId: id,
      processDefinitionId,
      startTime: task.createTime,
      deleteReason: reason ?? null,
      ...(reason !== undefined && { ...spanUntil(task.createTime, now), workTimeInMillis }),
    };
    tasks.put(task.id, record);
  }
}

const spanUntil = (start: string, end: Date) => ({
  endTime: end.toISOString(),
  durationInMillis: end.getTime() - Date.parse(start),
});
