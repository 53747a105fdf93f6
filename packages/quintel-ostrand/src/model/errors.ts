/*
 * Errors that carry, beside a detailed message, a fixed `summary` by which reports can group
 * failures whatever key or place the message names. The subclasses settle the summary, so a caller
 * passes only what varies. For missing nodes there is also a factory of checks that hand back the
 * node with its narrowed type or throw.
 */
import { describe } from './ImmutableRecord.ts';

/** `summary` names the kind of failure in a few fixed words, for reports. */
export class ErrorWithSummary extends Error {
  readonly summary: string;

  constructor(message: string, summary: string) {
    super(message);
    // `new.target` is the class called with `new`, so a subclass gets its own name without setting
    // it.
    this.name = new.target.name;
    this.summary = summary;
  }
}

export class NodeNotFoundError extends ErrorWithSummary {
  constructor(method: string, kind: string, place: unknown) {
    // A key is shown as it is; other values go through `describe` to become text.
    const where = typeof place === 'string' ? place : describe(place);
    super(`[${method}] could not find ${kind} ${where}`, 'Ostand:node not found');
  }

  /** Returns a function that returns a node of the wanted kind and throws for anything else. */
  static createAssertNotFoundError<Wanted>(
    kind: string,
    isWanted: (node: unknown) => node is Wanted,
  ): (node: unknown, method: string, place: unknown) => Wanted {
    // Kind and test are bound once, method and place come with each call. Kind `element` and
    // method `Element.moveNode` give a message that begins `[Element.moveNode] could not find
    // element`.
    return (node, method, place) => {
      if (isWanted(node)) return node;
      throw new NodeNotFoundError(method, kind, place);
    };
  }
}

export class PathNotFoundError extends ErrorWithSummary {
  constructor(key: string) {
    super(`\`Element.assertPath\` could not find path with key: ${key}`, 'Ostrand:path not found');
  }
}

export class DomNodeNotFoundError extends ErrorWithSummary {
  constructor(key: string) {
    super(
      `Unable to find a DOM node for "${key}". This is often because of forgetting to add \`props.attributes\` to a custom component.`,
      'Ostrand:dom node not found',
    );
  }
}

export class CommandError extends ErrorWithSummary {
  constructor(command: string, info: string) {
    super(`${command} excute failed: ${info}`, 'Ostrand:command execute failed');
  }
}

export class ModelError extends ErrorWithSummary {
  constructor(type: string, info: string) {
    super(`${type} method excute failed: ${info}`, 'Ostrand:model method execute failed');
  }
}

export class SerializerError extends ErrorWithSummary {
  constructor(type: string, info: string) {
    super(`${type} execute failed: ${info}`, 'Ostrand:serializer error');
  }
}

export class SelectionError extends ErrorWithSummary {
  constructor(info: string) {
    super(info, 'Ostrand:selection error');
  }
}
