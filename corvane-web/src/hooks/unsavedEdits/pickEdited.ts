/** What has been edited since `initial`: an editor replaces no other member. */
export function pickEdited<Values extends object>(
  values: Values,
  initial: Values,
): Partial<Values> {
  const edited: Partial<Values> = {};
  for (const name in values) if (values[name] !== initial[name]) edited[name] = values[name];
  return edited;
}
