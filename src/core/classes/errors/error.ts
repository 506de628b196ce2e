/** Base of all errors of the app. The message is for the user when it was translated, else for developers. */
export class CoreError extends Error {
  constructor(message: string) {
    super(message);
    this.name = new.target.name;
  }
}
