import { jsonParse } from 'corvane-spec';
import { z } from 'zod';

export const watermarkDensityRange = { min: 0, max: 10 } as const;
export const watermarkRotationRange = { min: -45, max: 45 } as const;

const within = ({ min, max }: { min: number; max: number }) => z.number().min(min).max(max);

const configSchema = z.object({
  density: within(watermarkDensityRange).default(5),
  rotation: within(watermarkRotationRange).default(0),
  showName: z.boolean().default(true),
  showEmployeeId: z.boolean().default(true),
  showDepartment: z.boolean().default(true),
  showTime: z.boolean().default(true),
  customText: z.string().default(''),
  showEmail: z.boolean().default(true),
  showMobilePhone: z.boolean().default(true),
});

/** What the marks over the client's content show and how they lie. */
export type WatermarkConfig = z.infer<typeof configSchema>;

/** Reads the organisation's watermark setting; one wrong field discards all of it. */
export function parsePayloadToConfig(payload: string): WatermarkConfig {
  const json = jsonParse(payload);
  const config = configSchema.safeParse(json.isOk() ? json.value : {});
  return config.success ? config.data : configSchema.parse({});
}

/** The gap between two marks: the denser, the smaller. */
export function getWatermarkGap(density: number): number {
  if (!Number.isFinite(density)) return 85;
  const { min, max } = watermarkDensityRange;
  const clamped = Math.min(Math.max(density, min), max);
  return 170 - Math.floor((clamped * 150) / max);
}
