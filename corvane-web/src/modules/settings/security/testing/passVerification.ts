import { page, userEvent } from 'vitest/browser';
import { shown } from '../../testing/renderSettings.tsx';

export const samplePassword = 'Harbour-light-7';

/** Completes the development service's multi-factor page in the open dialog. */
export async function passVerification({ newPassword }: { newPassword?: string } = {}) {
  const iframe = page.getByRole('dialog').getByTitle(/Verify your identity|Change password/);
  await shown(iframe);
  const frame = page.frameLocator(iframe);
  const password = frame.getByLabelText('Password', { exact: true });
  await password.fill(samplePassword);
  if (newPassword) await frame.getByLabelText('New password').fill(newPassword);
  // A new dialog ignores clicks at first, and the browser keeps them from its frame for a moment longer.
  await userEvent.type(password, '{Enter}');
}
