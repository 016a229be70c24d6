import { createStore } from "zustand";

export interface Toast {
  readonly type: "error";
  readonly msg: string;
  /** In milliseconds. */
  readonly timeout: number;
}

/** Holds the toasts, oldest first. The toast area shows the last one. */
export class ToastService {
  readonly toasts = createStore<readonly Toast[]>(() => []);
  readonly #timers = new Map<Toast, ReturnType<typeof setTimeout>>();

  /** @returns removes the toast before its timeout */
  error(msg: string): () => void {
    const toast: Toast = { type: "error", msg, timeout: 5000 };
    const remove = () => this.removeToast(toast);
    this.#timers.set(toast, setTimeout(remove, toast.timeout));
    this.#publish();
    return remove;
  }

  clear(): void {
    for (const toast of this.#timers.keys()) this.removeToast(toast);
  }

  removeToast(toast: Toast): void {
    clearTimeout(this.#timers.get(toast));
    if (this.#timers.delete(toast)) this.#publish();
  }

  #publish(): void {
    this.toasts.setState([...this.#timers.keys()], true);
  }
}
