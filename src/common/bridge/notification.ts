/** A calendar event that a reminder is about. */
export interface NotifiedEvent {
  eventId: string;
  accountId?: string;
}

export interface CalendarNotification extends NotifiedEvent {
  title: string;
  body: string;
  /** The button that puts the reminder off. */
  actionLabel: string;
}

/** The desktop's notifications. */
export interface NotificationContract {
  methods: { showCalendarNotification(notification: CalendarNotification): void };
  events: {
    calendarDelayClicked: [event: NotifiedEvent];
    calendarNotificationBodyClicked: [event: NotifiedEvent];
  };
}
