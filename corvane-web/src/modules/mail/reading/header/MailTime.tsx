import { DateTimeDisplay } from '#web/components/index.ts';
import { useTimeZone } from '#web/hooks/index.ts';

export function MailTime({ timestamp }: { timestamp: number }) {
  const { timeZone, utcOffsetMinutes } = useTimeZone();
  return (
    <DateTimeDisplay
      showTimeForElse
      timestamp={timestamp}
      timeZoneId={timeZone}
      utcOffsetMinutes={utcOffsetMinutes}
    />
  );
}
