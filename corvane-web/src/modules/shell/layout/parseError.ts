import { jsonStringify } from 'corvane-spec';

const maxMessageLength = 1000;

/** Describes any thrown value. */
export function parseError(thrown: unknown): { name: string; message: string } {
  if (thrown instanceof Error) return { name: thrown.name, message: thrown.message };
  const { name, message }: Record<string, unknown> = Object(thrown);
  return {
    name: typeof name === 'string' ? name : 'UnknownError',
    message: typeof message === 'string' ? message : describeAsJson(thrown),
  };
}

function describeAsJson(thrown: unknown): string {
  const json = thrown === undefined || thrown === null ? undefined : jsonStringify(thrown);
  return (json?.isOk() && json.value?.slice(0, maxMessageLength)) || 'Unknown error';
}
