import type { FeatureSet } from '#web/hooks/index.ts';

export interface BodyToTransform {
  body: string;
  mailId: string;
  transformMailBody: NonNullable<FeatureSet['transformMailBody']>;
}

export type TransformedBody = BodyToTransform & { result: string };

let ahead: TransformedBody | undefined;

export async function transformBody(input: BodyToTransform): Promise<TransformedBody> {
  const { body, mailId, transformMailBody } = input;
  const response = await transformMailBody({ mailId, body });
  return { ...input, result: (response.isOk() ? response.value : undefined) ?? body };
}

/** Lets a pane that is rendered for this mail show its body at once. */
export async function transformBodyAhead(input: BodyToTransform): Promise<void> {
  ahead = await transformBody(input);
}

export const isTransformed = (
  transformed: TransformedBody | undefined,
  input: Partial<BodyToTransform>,
): transformed is TransformedBody =>
  transformed !== undefined &&
  transformed.body === input.body &&
  transformed.mailId === input.mailId &&
  transformed.transformMailBody === input.transformMailBody;

export const getBodyTransformedAhead = (input: Partial<BodyToTransform>) =>
  isTransformed(ahead, input) ? ahead : undefined;
