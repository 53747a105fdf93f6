import { LoopbackTransfer } from './browser/loopbackTransfer.ts';
import { openTransferPort } from './browser/transferPort.ts';
import type { HostTransfers } from './hostTypes.ts';

export const createTransfers = (transfer: LoopbackTransfer): HostTransfers => ({
  receive: (take) => transfer.receive(take),
  reuse: (bytes) => transfer.reuse(bytes),
});

/** For a main process without a browser of its own. */
export const startTransfers = async (placeFile: string): Promise<HostTransfers> =>
  createTransfers(new LoopbackTransfer(await openTransferPort(placeFile)));
