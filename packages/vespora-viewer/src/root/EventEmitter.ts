/*
 * Passes values synchronously to its current subscribers. Nothing is stored, so a value emitted
 * before a component has subscribed in its effect doesn't reach it.
 */
import { useEffect, useEffectEvent, useState } from 'react';

export class EventEmitter<Value> {
  readonly #subscribers = new Set<(value: Value) => void>();

  emit = (value: Value): void => {
    for (const subscriber of this.#subscribers) subscriber(value);
  };

  /** Subscribes for the component's lifetime, always with the callback of its latest render. */
  useSubscription = (callback: (value: Value) => void): void => {
    const latest = useEffectEvent(callback);
    useEffect(() => {
      const subscriber = (value: Value) => latest(value);
      this.#subscribers.add(subscriber);
      return () => void this.#subscribers.delete(subscriber);
    }, []);
  };
}

/**
 * The state initializer runs only for the first render, so the component keeps one emitter and its
 * subscribers across renders.
 */
export function useEventEmitter<Value>(): EventEmitter<Value> {
  return useState(() => new EventEmitter<Value>())[0];
}
