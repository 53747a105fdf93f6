import { renderFeature } from 'corvane-testing/feature';
import { expect, it, onTestFinished, vi } from 'vitest';
import { useTypingBackup } from './useTypingBackup.ts';

it('goes on during a backup that takes long, and repeats it if it fails in the end', async () => {
  const backups: ((isStored: boolean) => void)[] = [];
  let noteEdit: () => void = () => undefined;
  function Editor() {
    noteEdit = useTypingBackup(() => new Promise((resolve) => backups.push(resolve)));
    return null;
  }
  await renderFeature(<Editor />);
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  noteEdit();
  await vi.advanceTimersByTimeAsync(1000);
  expect(backups).toHaveLength(1);
  noteEdit();
  await vi.advanceTimersByTimeAsync(4000);
  expect(backups).toHaveLength(2);
  backups[1]?.(true);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(backups).toHaveLength(2);
  backups[0]?.(false);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(backups).toHaveLength(3);
});
