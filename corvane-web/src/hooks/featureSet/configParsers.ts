import { jsonParse } from 'corvane-spec';
import * as z from 'zod/mini';

function parseWith<Schema extends z.ZodMiniType>(schema: Schema, text: string | undefined) {
  if (!text) return undefined;
  const json = jsonParse(text);
  return json.isOk() ? z.safeParse(schema, json.value).data : undefined;
}

const fontListSchema = z.array(z.object({ fontName: z.string() }));

export function parseFontFamilyFromJson(text: string): string[] | undefined {
  const json = jsonParse(text);
  if (json.isErr()) {
    console.error(`parseFontFamilyFromJson ${text} error: ${JSON.stringify(json.value)}`);
    return undefined;
  }
  return fontListSchema.safeParse(json.value).data?.map(({ fontName }) => fontName);
}

const proxyAccessSchema = z.looseObject({
  enable: z.optional(z.boolean()),
  /** Delegates have to accept an invitation. Like the other switches, on when absent. */
  requireConfirmation: z.optional(z.boolean()),
  allowEmail: z.optional(z.boolean()),
  allowCalendar: z.optional(z.boolean()),
});
export type ProxyAccessSettingsConfig = z.output<typeof proxyAccessSchema>;

export const parseProxyAccessSettingsConfig = (text?: string) => parseWith(proxyAccessSchema, text);

const sharedContactsSchema = z.object({
  /** What a shared contact shows beside its name. */
  detailOption: z.optional(z.enum(['COMPANY', 'GROUP'])),
});
export type SharedContactsConfig = z.output<typeof sharedContactsSchema>;

export const parseSharedContactsConfig = (text: string) => parseWith(sharedContactsSchema, text);

const brandNamesSchema = z.catchall(z.object({ default: z.string() }), z.string());

export const parseBrandNames = (text?: string) => parseWith(brandNamesSchema, text);

const headerLinksSchema = z.array(
  z.object({ content: z.optional(z.string()), link: z.optional(z.string()) }),
);

export const parseHeaderLinks = (text?: string) => parseWith(headerLinksSchema, text) ?? [];

const guidanceSchema = z.array(
  z.object({ title: z.string(), desc: z.string(), videoUrl: z.string() }),
);

/** The features that the organisation introduces to its users once. */
export const parseGuidanceFeatures = (text?: string) => parseWith(guidanceSchema, text);
