export type MailAiBins = Partial<Record<`AiBin${1 | 2 | 3 | 4 | 5}`, string>>;

/** A mail's AI classification headers for usage reports; undefined when it has none. */
export function extractMailAiBins(
  extraData: Readonly<Record<string, unknown>> | undefined,
): MailAiBins | undefined {
  const bins: MailAiBins = {};
  for (const bin of [1, 2, 3, 4, 5] as const) {
    const value = extraData?.[`x-tervix-ai-bin${bin}`];
    if (typeof value === 'string' && value) bins[`AiBin${bin}`] = value;
  }
  return Object.keys(bins).length > 0 ? bins : undefined;
}
