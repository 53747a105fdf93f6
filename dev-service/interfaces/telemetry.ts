/*
 * Takes in usage events, traces and resource timings, and prints them as plain text. `parse`
 * checks a body before anything reaches `telemetrySink`, so a report is stored whole or not at
 * all. Resource timings are reshaped into traces and share their list.
 */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { json, text } from '../http/ServiceResponse.ts';
import { recorderScript } from '../telemetry/recorderScript.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

const eventRequest = z.strictObject({ gokey: z.string().min(1), gmkey: z.literal('EXP') });
/**
 * Each record needs these three fields, and the loose object keeps whatever else it carries.
 */
const traceRequest = z.strictObject({
  records: z.array(z.looseObject({ pid: z.string(), type: z.string(), log_id: z.string() })),
});

/**
 * The tuple accepts exactly one log entry, which the handler relies on when it destructures it.
 */
const resourceTimingRequest = z.strictObject({
  __topic__: z.literal('resourcetiming'),
  __logs__: z.tuple([
    z.strictObject({ pid: z.string().min(1), name: z.string().min(1), resource: z.string() }),
  ]),
});

/**
 * Throws both for invalid JSON and for a body that doesn't fit the schema.
 */
const parse = <T>(schema: z.ZodType<T>, body: Buffer) => schema.parse(JSON.parse(String(body)));

/** The services that clients report usage and errors to. `/telemetry` shows what has arrived. */
export const telemetry: ServiceInterface = ({ telemetrySink }) => [
  {
    method: 'POST',
    path: '/telemetry/events',
    handle({ body }) {
      telemetrySink.addEvents(parse(eventRequest, body).gokey);
      return json({});
    },
  },
  {
    method: 'POST',
    path: '/telemetry/traces',
    handle({ body }) {
      telemetrySink.addTraces(parse(traceRequest, body).records);
      return json({});
    },
  },
  {
    method: 'POST',
    path: '/logstores/orvik-resourcetiming/track',
    handle({ body }) {
      const request = parse(resourceTimingRequest, body);
      const [{ resource, ...log }] = request.__logs__;
      // `resource` is percent-encoded JSON inside a JSON string: `%5B%5D` becomes `[]`, then an
      // empty array.
      const resources: unknown = JSON.parse(decodeURIComponent(resource));
      // Adds the `type` and `log_id` that other trace records bring along.
      const record = { ...log, type: request.__topic__, log_id: randomUUID(), resources };
      telemetrySink.addTraces([record]);
      return json({});
    },
  },
  {
    method: 'GET',
    path: '/telemetry/recorder.js',
    handle: () => text(recorderScript, 200, 'text/javascript'),
  },
  {
    method: 'GET',
    path: '/telemetry',
    handle() {
      const { events, traces } = telemetrySink;
      const list = (records: readonly object[]) =>
        records.map((record) => JSON.stringify(record)).join('\n');
      return text(`Usage events\n\n${list(events)}\n\nTraces\n\n${list(traces)}\n`);
    },
  },
];
