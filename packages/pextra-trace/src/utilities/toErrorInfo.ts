/**
 * Turns exceptions, error events, rejections and plain texts into one flat record.
 * `parseErrorEvent` is the entry: it brings a rejection into the shape of an error event, wraps a
 * text as a message and hands on anything else unchanged. `toErrorInfo` then takes the first
 * filled source for each field. Input that can't be read, such as null, throws on the way and ends
 * as an empty record.
 */
type Position = number | string | undefined;

/** An exception, an error event, or a record that describes one. */
export interface ErrorLike {
  message?: unknown;
  msg?: string;
  lineno?: Position;
  colno?: Position;
  stack?: string;
  /** The exception of an event. */
  error?: unknown;
  filename?: string;
  file?: string;
  name?: string;
  errType?: string;
  error_type?: string;
  errCode?: string;
  error_code?: string;
}

export interface ErrorInfo {
  msg: string;
  lineno: Position;
  colno: Position;
  file: string;
  stack: string | undefined;
  stack1: string;
  stack2: string;
  stack3: string;
  errType: string;
  errCode: string | undefined;
}

/** The frames of a stack, without the message above them. */
const splitStack = (stack = ''): string[] =>
  stack
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line.startsWith('at '));

const nameOf = (error: unknown) => (error instanceof Error ? error.name : undefined);

export function toErrorInfo(input: ErrorLike): ErrorInfo {
  const { message, msg, lineno, colno, error, filename, file, errType, errCode } = input;
  // The exception inside an event comes first, as the event itself usually carries no stack.
  const stack = (error instanceof Error && error.stack) || input.stack;
  const [stack1 = '', stack2 = '', stack3 = ''] = splitStack(stack);
  return {
    msg: String(message || msg || ''),
    lineno,
    colno,
    file: filename || file || '',
    stack,
    stack1,
    stack2,
    stack3,
    errType: errType || input.error_type || nameOf(error) || nameOf(input) || '',
    errCode: errCode || input.error_code,
  };
}

interface Rejection {
  reason: unknown;
  message?: unknown;
}

interface RejectionReason {
  message?: string;
  stack?: string;
  column?: unknown;
  line?: Position;
  sourceURL?: string;
}

function isRejection(event: unknown): event is Rejection {
  // Looked up on `globalThis` because Node.js lacks this class, where the bare name would throw a
  // ReferenceError.
  const { PromiseRejectionEvent } = globalThis as {
    PromiseRejectionEvent?: new (...args: never[]) => object;
  };
  return PromiseRejectionEvent !== undefined && event instanceof PromiseRejectionEvent;
}

function describeRejection(event: Rejection): ErrorLike {
  const described: ErrorLike = { message: '', lineno: 0, colno: 0, filename: '', stack: '' };
  // Cuts "[object PromiseRejectionEvent]" down to "PromiseRejectionEvent".
  described.error_type = Object.prototype.toString.call(event).slice('[object '.length, -1);
  if (typeof event.reason !== 'object') {
    if (typeof event.message === 'string') described.message = event.message;
    return described;
  }
  const { message, stack, column, line, sourceURL } = event.reason as RejectionReason;
  const [, file, lineno, colno] = /at[^\S\n]+(.+):(\d+):(\d+)/.exec(stack ?? '') ?? [];
  // Safari puts the position on the error itself. Line and column come from the same source, so
  // that they are never mixed.
  const isPlaced = typeof column === 'number';
  return {
    ...described,
    message,
    lineno: (isPlaced ? line : lineno) ?? 0,
    colno: (isPlaced ? column : colno) ?? 0,
    filename: sourceURL ?? file ?? '',
    stack: stack ?? '',
  };
}

/** Reads an error of any kind; an empty record if it has nothing to read. */
export function parseErrorEvent(event: unknown): ErrorInfo | Record<string, never> {
  try {
    if (isRejection(event)) return toErrorInfo(describeRejection(event));
    return toErrorInfo(typeof event === 'string' ? { message: event } : (event as ErrorLike));
  } catch {
    return {};
  }
}

/** Random digits, hexadecimal unless another radix is given. */
export function randomDigits(count = 1, radix = 16): string {
  // `Math.random` stays below 1, so each number is below the radix and gives exactly one digit.
  return Array.from({ length: count }, () =>
    Math.floor(Math.random() * radix).toString(radix),
  ).join('');
}
