/** Marks the undo snapshots before and after a correction. */
export interface SnapshotTag {
  executorId: number;
  transactionId: number;
  phase: 'before' | 'after';
}

/**
 * The anchors at both ends refuse anything extra, so 'v1:1:1:after ' with its trailing space gives
 * no tag.
 */
const tagPattern = /^v1:(\d+):(\d+):(before|after)$/;

export function parseSnapshotTag(value: unknown): SnapshotTag | undefined {
  const match = typeof value === 'string' ? tagPattern.exec(value) : null;
  if (!match) return undefined;
  const executorId = Number(match[1]);
  const transactionId = Number(match[2]);
  // The pattern also lets 0 and very long digits through. As a number, 9007199254740993 would
  // round to another id, so only positive safe integers pass.
  const areIds = [executorId, transactionId].every((id) => Number.isSafeInteger(id) && id > 0);
  const phase = match[3] === 'before' ? 'before' : 'after';
  return areIds ? { executorId, transactionId, phase } : undefined;
}

export function serializeSnapshotTag({ executorId, transactionId, phase }: SnapshotTag): string {
  return `v1:${executorId}:${transactionId}:${phase}`;
}
