import type { Locator } from 'vitest/browser';
import { userEvent } from 'vitest/browser';

/** Clicks on what opens a file dialog, and chooses a file in it. */
export async function chooseFile(opener: Locator, file: File): Promise<void> {
  const keepDialogShut = (event: Event) =>
    event.target instanceof HTMLInputElement && event.preventDefault();
  document.addEventListener('click', keepDialogShut);
  await opener.click();
  document.removeEventListener('click', keepDialogShut);
  const input = document.querySelector<HTMLInputElement>('body > input[type=file]');
  if (!input) throw new Error('No file dialog has opened.');
  await userEvent.upload(input, file);
}
