const deprecatedTimeZoneIdLink: Record<string, string | undefined> = {
  AST: 'America/Anchorage',
  PST: 'America/Los_Angeles',
  PRT: 'America/Glace_Bay',
  BET: 'America/Araguaina',
  SST: 'Pacific/Guadalcanal',
};

/** The present name of a zone that the mail service still calls by a deprecated one. */
export function convertDeprecatedTimeZoneId(timeZone: string): string {
  return deprecatedTimeZoneIdLink[timeZone] ?? timeZone;
}
