export interface Speedometer {
  /** Notes the value reached now. */
  record: (value: number) => void;
  /** The speed between the two latest records, in units per millisecond. */
  check: () => number;
}

/** Measures how fast a growing value grows. */
export function speedometer({ initialValue }: { initialValue?: number } = {}): Speedometer {
  const records: { value: number; timestamp: number }[] = [];
  const record = (value: number) => {
    records.push({ value, timestamp: Date.now() });
    if (records.length > 2) records.shift();
  };
  if (initialValue !== undefined) record(initialValue);

  return {
    record,
    check() {
      const [older, newer] = records;
      if (!older || !newer) return 0;
      const elapsed = newer.timestamp - older.timestamp;
      if (elapsed > 0) return (newer.value - older.value) / elapsed;
      console.error(
        `Speedometer recieved invalid timestamps. records:${JSON.stringify([older, newer])}`,
      );
      return 0;
    },
  };
}

/** Repeats the last record of a meter, so that the speed falls to 0 when no new value comes. */
export function autoRecordMeter(meter: Speedometer, interval: number) {
  let timer: ReturnType<typeof setInterval> | undefined;
  const stop = () => clearInterval(timer);

  return {
    record(value: number) {
      stop();
      meter.record(value);
      timer = setInterval(() => meter.record(value), interval);
    },
    check: meter.check,
    stop,
  };
}
