import { create } from "zustand";
import type { TransferPart } from "./transfer-part.ts";

/** A file on its way, as the tray at the foot of the library shows it. */
export interface Transfer {
  id: string;
  /** Such as "Download Inspection video.mp4". */
  title: string;
  /** Percent. */
  progress: number;
  /** None while the file travels whole. */
  parts: readonly TransferPart[];
  cancel(): void;
  /** Sends a part again that failed. */
  retry?(part: TransferPart): void;
}

export const useTransfers = create<{ transfers: readonly Transfer[] }>(() => ({ transfers: [] }));

export const addTransfer = (transfer: Transfer): void =>
  useTransfers.setState(({ transfers }) => ({ transfers: [...transfers, transfer] }));

export const updateTransfer = (id: string, changes: Partial<Transfer>): void =>
  useTransfers.setState(({ transfers }) => ({
    transfers: transfers.map((transfer) => (transfer.id === id ? { ...transfer, ...changes } : transfer)),
  }));

export const endTransfer = (id: string): void =>
  useTransfers.setState(({ transfers }) => ({
    transfers: transfers.filter((transfer) => transfer.id !== id),
  }));
