/** The service's code for a mail that isn't there. Each move gives it a new id, so a moved one isn't found either. */
export const mailNotFoundCode = 'mail.notFound';
