import { timingSafeEqual } from 'node:crypto';
import { ZodError, z } from 'zod';
import { createControl } from '../control/createControl.ts';
import type { ServiceRequest } from '../http/ServiceRequest.ts';
import { json, type ServiceResponse } from '../http/ServiceResponse.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/** Lets tests of a service in its own process do what others do through `control`. */
export const control: ServiceInterface = (service) =>
  Object.entries(createControl(service)).map(([name, run]) => ({
    method: 'POST',
    path: `/control/${name}`,
    handle: (request) =>
      isAuthorized(request, service.controlToken)
        ? handleControl(run as (requested: unknown) => unknown, request)
        : json({ message: 'Control needs the token that the service printed at its start.' }, 403),
  }));

/** Control hands out every account's tokens, so it serves no web page and no other local user. */
function isAuthorized({ headers }: ServiceRequest, token: string): boolean {
  const given = Buffer.from(headers.authorization ?? '');
  const expected = Buffer.from(`Bearer ${token}`);
  return !headers.origin && given.length === expected.length && timingSafeEqual(given, expected);
}

async function handleControl(
  run: (requested: unknown) => unknown,
  request: ServiceRequest,
): Promise<ServiceResponse> {
  try {
    return json({ result: run(await request.parameters()) });
  } catch (error) {
    if (error instanceof ZodError) return json({ message: z.prettifyError(error) }, 400);
    if (error instanceof ServiceRefusal) return json({ message: error.message }, 404);
    throw error;
  }
}
