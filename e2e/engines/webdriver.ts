/** In WebDriver messages, this key marks a reference to an element of the page. */
export const ELEMENT = 'element-6066-11e4-a52e-4f735466cecf';

/** The WebDriver commands that the tests use, with their parameters. */
export interface WebDriverCommands {
  Navigate: { url: string };
  /** The last argument of the script is a function that must be called with the result. */
  ExecuteAsyncScript: { script: string; args: unknown[] };
  /** Taps an element. Fails if something else covers it. */
  ElementClick: { id: string };
  ElementSendKeys: { id: string; text: string };
  /** All later commands are for the page in this frame. Null means the page of the tab itself. */
  SwitchToFrame: { id: { [ELEMENT]: string } | null };
  GetWindowHandles: object;
  SwitchToWindow: { handle: string };
  TakeScreenshot: object;
}

/** A connection to a browser with an open page. */
export interface WebDriver {
  send<Name extends keyof WebDriverCommands>(name: Name, parameters: WebDriverCommands[Name]): Promise<unknown>;
  /** Everything that the browser and its pages have written to the console. */
  log(): string;
  end(): Promise<void>;
}

/** A browser engine for these tests. The other end-to-end tests only use Chromium. */
export interface Engine {
  name: string;
  isInstalled: boolean;
  /**
   * Makes the built app ready for this engine, and answers its folder. If the app has to be changed, this happens in
   * the folder `copy`.
   */
  prepareApp(app: string, copy: string): Promise<string>;
  start(): Promise<WebDriver>;
}
