/*
 * Pins down when the observable tools notify and when they stay silent. The cases cover repeated
 * and late unsubscribing, changes made from within a listener, derived values, watching several
 * values, and the expiry of version tickets. Mocked listeners count the calls, and arrays record
 * the order in which values were seen.
 */
import { describe, expect, it, vi } from 'vitest';
import { computed, observable, VersionMutex, watch } from './index.ts';

describe('observable', () => {
  it('tells each listener once of a real change, and of nothing after it left', () => {
    const same = { text: 'a' };
    const value = observable(same);
    const listener = vi.fn();
    const leave = value.subscribe(listener);
    value.subscribe(listener);

    value.setValue(same);
    expect(listener).not.toHaveBeenCalled();
    // A copy with equal content is a change, because values are compared by identity. The listener
    // was subscribed twice but is kept once, so it hears one call.
    value.setValue({ ...same });
    expect(listener).toHaveBeenCalledTimes(1);

    leave();
    leave();
    value.setValue(same);
    expect(listener).toHaveBeenCalledTimes(1);
  });

  it('lets listeners come, go and set the value while others are being told', () => {
    const value = observable(0);
    const heard: string[] = [];
    const late = () => heard.push(`late ${value.getValue()}`);
    const dropped = () => heard.push('dropped');
    value.subscribe(() => {
      heard.push(`first ${value.getValue()}`);
      leaveDropped();
      value.subscribe(late);
      if (value.getValue() === 1) value.setValue(2);
    });
    const leaveDropped = value.subscribe(dropped);

    value.setValue(1);
    // The first listener sets 2 while 1 is still being announced. The inner round tells first and
    // late; then the outer round goes on, skips the dropped listener and reaches late, which was
    // added meanwhile. It reads the current value, so "late 2" appears twice and "late 1" never.
    expect(heard).toEqual(['first 1', 'first 2', 'late 2', 'late 2']);
  });
});

describe('computed', () => {
  it('reports only changes of the derived value', () => {
    const source = observable(1);
    const isOdd = computed(source, (value) => value % 2 === 1);
    const listener = vi.fn();
    isOdd.subscribe(listener);

    // Going from 1 to 3 leaves the derived value true; only 4 turns it false.
    source.setValue(3);
    expect(listener).not.toHaveBeenCalled();
    source.setValue(4);
    expect(listener).toHaveBeenCalledTimes(1);
    expect(isOdd.getValue()).toBe(false);
  });

  it('holds on to its source only while somebody listens, and then starts over', () => {
    const source = observable(1);
    const leaveSource = vi.fn();
    const subscribe = vi.fn((listener: () => void) => {
      const leave = source.subscribe(listener);
      return () => {
        leaveSource();
        leave();
      };
    });
    const double = computed({ getValue: source.getValue, subscribe }, (value) => value * 2);
    expect(double.getValue()).toBe(2);
    expect(subscribe).not.toHaveBeenCalled();

    double.subscribe(vi.fn())();
    expect(leaveSource).toHaveBeenCalledTimes(1);

    // The source moves to 2 while nobody listens, so the next subscription starts from 4. Setting
    // 1 then gives 2, which is a change; measured against the 2 of the earlier subscription it
    // would go unnoticed.
    source.setValue(2);
    const listener = vi.fn();
    double.subscribe(listener);
    source.setValue(1);
    expect(listener).toHaveBeenCalledTimes(1);
  });
});

describe('watch', () => {
  it('reports all values at once and after each change, until it is stopped', () => {
    const count = observable(1);
    const name = observable('a');
    const seen: unknown[] = [];
    // The same observable is listed twice, yet each change of it must give one report, with both
    // places already updated.
    const stop = watch([count, name, count], ([first, second, third]) =>
      seen.push([first + 0, second.toUpperCase(), third]),
    );
    count.setValue(2);
    name.setValue('b');
    stop();
    count.setValue(3);
    expect(seen).toEqual([
      [1, 'A', 1],
      [2, 'A', 2],
      [2, 'B', 2],
    ]);
  });
});

describe('VersionMutex', () => {
  it('expires every ticket but the latest', () => {
    const mutex = new VersionMutex();
    const first = mutex.update();
    const second = mutex.update();
    // The first ticket holds version 1 and the second version 2, which is the current one until
    // the next update.
    expect([first.isExpired(), second.isExpired()]).toEqual([true, false]);
    mutex.update();
    expect(second.isExpired()).toBe(true);
  });
});
