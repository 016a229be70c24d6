/*
 * Shows messages in one container per position, which is made when a message needs it and dropped
 * once it is empty. `show` adds an element and may start a timer; `remove`, whether called by that
 * timer, by `clearAll` or from outside, starts the slide-out, after which the element and empty
 * containers go. The set holds the notifications that aren't leaving yet, the map the containers
 * with the promise of the function that releases their styles.
 */
import { adoptStyles, loadNotificationStyles, markStyleScope } from "#richtext/styles";

export type NotificationType = "info" | "success" | "error" | "warning";

export interface NotificationOptions {
  /** Milliseconds; 0 keeps the notification until it is removed. */
  duration?: number;
  position?: `${"top" | "bottom"}-${"left" | "center" | "right"}`;
}

export interface NotificationRequest extends NotificationOptions {
  message: string;
  type?: NotificationType;
}

/** Milliseconds that a notification takes to slide out. */
const slideTime = 300;

/** Shows short messages at the edge of the page. All editors share one manager. */
export class NotificationManager {
  static #instance: NotificationManager | undefined;
  readonly #notifications = new Set<HTMLElement>();
  readonly #containers = new Map<string, { element: HTMLElement; styles: Promise<() => void> }>();

  static getInstance(): NotificationManager {
    NotificationManager.#instance ??= new NotificationManager();
    return NotificationManager.#instance;
  }

  show({ message, type = "info", duration = 3000, position = "top-right" }: NotificationRequest): void {
    const notification = document.createElement("div");
    notification.className = `notification ${type}`;
    // Screen readers announce an alert at once, whereas a status waits for a pause.
    notification.role = type === "error" ? "alert" : "status";
    notification.textContent = message;
    this.#containerAt(position).append(notification);
    this.#notifications.add(notification);
    if (duration > 0) setTimeout(() => this.remove(notification), duration);
  }

  success(message: string, options?: NotificationOptions): void {
    // The options come first, so they can't override the message or the type.
    this.show({ ...options, message, type: "success" });
  }

  error(message: string, options?: NotificationOptions): void {
    this.show({ ...options, message, type: "error" });
  }

  warning(message: string, options?: NotificationOptions): void {
    this.show({ ...options, message, type: "warning" });
  }

  info(message: string, options?: NotificationOptions): void {
    this.show({ ...options, message, type: "info" });
  }

  remove(notification: HTMLElement): void {
    // A timer may still fire after `clearAll`; the entry is gone by then, so the slide-out starts
    // once.
    if (!this.#notifications.delete(notification)) return;
    notification.classList.add("removing");
    setTimeout(() => {
      notification.remove();
      this.#removeEmptyContainers();
    }, slideTime);
  }

  clearAll(): void {
    for (const notification of this.#notifications) this.remove(notification);
  }

  destroy(): void {
    this.clearAll();
  }

  #containerAt(position: string): HTMLElement {
    let element = this.#containers.get(position)?.element;
    if (!element) {
      element = markStyleScope(document.createElement("div"));
      element.className = `notification-container ${position}`;
      this.#containers.set(position, { element, styles: adoptNotificationStyles() });
    }
    if (!element.isConnected) document.body.append(element);
    element.popover = "manual";
    // The last message may have left before the styles arrive, and `togglePopover` throws on an
    // element outside the page.
    void this.#containers.get(position)?.styles.then(() => {
      // Above a modal dialog, if one is open.
      if (element.isConnected) element.togglePopover(true);
    });
    return element;
  }

  #removeEmptyContainers(): void {
    for (const [position, { element, styles }] of this.#containers) {
      // Notifications that are still sliding out count as children and keep their container.
      if (element.hasChildNodes()) continue;
      element.remove();
      // Waiting for the promise releases the styles even if they are still loading now.
      void styles.then((release) => release());
      this.#containers.delete(position);
    }
  }
}

/** Without its styles, a notification can still be read. */
async function adoptNotificationStyles(): Promise<() => void> {
  return adoptStyles(document, await loadNotificationStyles().catch(() => ""));
}
