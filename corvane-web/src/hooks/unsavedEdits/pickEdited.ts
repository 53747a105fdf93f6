/** What has been edited since `initial`: an editor replaces no other member. */
export function pickEdited<Values extends object>(
  values: Values,
  initial: Values,
): Partial<Values> {
  const edited: Partial<Values> = {};
  for (const name in values) if (values[name] !== initial[name]) edited[name] = values[name];
  return edited;
}

/** Restores what a backup has kept into a form, but for what the user has edited there meanwhile. */
export const mergeKept = <Values extends object>(
  current: Values,
  kept: Partial<Values>,
  initial: Values,
): Values => ({ ...current, ...kept, ...pickEdited(current, initial) });
