import axe from "axe-core";
import { onTestFinished } from "vitest";
import { getFocusedElement } from "#base/layers";
import { type CommandData, type RequestData, type RuntimeRequest, UI_RUNTIME } from "#forms/protocol";
import "../define.ts";
import { type ControlElement, descendantControls, type InputControlElement } from "../core/index.ts";
import { createSampleForm, type FormSettings, type SampleForm } from "../sample/sample-form.ts";

/** Waits until the answers and commands that are under way have arrived. */
export const settle = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));

/** Shows a form on the real item manager until the test ends. */
export async function mountForm(form: SampleForm, settings: FormSettings = {}) {
  const { root, host } = await createSampleForm(form, settings);
  const requests: RuntimeRequest[] = [];
  const bus = root.qz5SingletonSendMessageHelper;
  if (!bus) throw new Error("The root has no message bus");
  let answerDelay: ((data: RequestData) => unknown) | undefined;
  bus.sendMessageToFormClient = async (request) => {
    // A copy, since the item manager writes the stored value into the request.
    requests.push(structuredClone(request));
    const delay = answerDelay?.(request.data);
    const answer = await host.handleRequest(request);
    await delay;
    return answer;
  };
  Object.assign(root.style, { width: "800px", height: "600px" });
  document.body.append(root);
  onTestFinished(() => root.remove());
  await settle();
  await Promise.all([...descendantControls(root)].map((control) => control.loaded));

  return {
    root,
    host,
    requests,
    /** The payloads of the requests of one kind. */
    sent: (event: string) => requests.map(({ data }) => data).filter((data) => data.event === event),
    control<Control extends ControlElement = InputControlElement>(id: string): Control {
      const control = root.getComponentModel(id);
      if (!control) throw new Error(`No control has the id ${id}`);
      return control as Control;
    },
    /** Sends a command as the item manager does. */
    command: (data: CommandData) =>
      bus.messageReceivedFromFormClient({
        target: UI_RUNTIME,
        dataSource: host.dataSource,
        data: { itemId: host.itemId, ...data },
      }),
    /** Holds each later answer back until what `delay` returns for its request has settled. */
    delayAnswers(delay: (data: RequestData) => unknown) {
      answerDelay = delay;
    },
  };
}

/** The element inside a control's shadow root that a test needs to exist. */
export function inside<Found extends Element = HTMLElement>(
  control: ControlElement,
  selector: string,
): Found {
  const element = control.find<Found>(selector);
  if (!element) throw new Error(`${control.localName} has no ${selector}`);
  return element;
}

/** The error message as far as it can be seen. */
export function shownError(control: ControlElement): string {
  const error = inside(control, ".kzr-error");
  return error.checkVisibility() ? error.textContent : "";
}

export { getFocusedElement as focusedElement };

export async function findSeriousViolations(root: Element): Promise<axe.Result[]> {
  const { violations } = await axe.run(root, { resultTypes: ["violations"] });
  return violations.filter(({ impact }) => impact === "serious" || impact === "critical");
}
