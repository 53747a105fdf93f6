import type { HostDialogs } from './hostTypes.ts';

/** The desktop's dialogs, for a process that can't start the host. */
export async function loadDialogs(environment: NodeJS.ProcessEnv): Promise<HostDialogs> {
  // Other processes start faster without them.
  const { findDialogs } = await import('./dialogs/findDialogs.ts');
  return findDialogs(environment).dialogs;
}
