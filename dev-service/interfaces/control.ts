import { ZodError, z } from 'zod';
import { createControl } from '../control/createControl.ts';
import { json, type ServiceAnswer } from '../http/ServiceAnswer.ts';
import type { ServiceRequest } from '../http/ServiceRequest.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/** Lets tests of a service in its own process do what others do through `control`. */
export const control: ServiceInterface = (service) =>
  Object.entries(createControl(service)).map(([name, run]) => ({
    method: 'POST',
    path: `/control/${name}`,
    handle: (request) => answerControl(run as (asked: unknown) => unknown, request),
  }));

async function answerControl(
  run: (asked: unknown) => unknown,
  request: ServiceRequest,
): Promise<ServiceAnswer> {
  try {
    return json({ result: run(await request.parameters()) });
  } catch (error) {
    if (error instanceof ZodError) return json({ message: z.prettifyError(error) }, 400);
    if (error instanceof ServiceRefusal) return json({ message: error.message }, 404);
    throw error;
  }
}
