/** The key under which the standard hands over elements of a page. */
export const ELEMENT = 'element-6066-11e4-a52e-4f735466cecf';

/** The commands of the WebDriver standard that the stories need, with their parameters. */
export interface WebDriverCommands {
  Navigate: { url: string };
  /** The script gets one more argument: the function that takes its result. */
  ExecuteAsyncScript: { script: string; args: unknown[] };
  /** Like a finger: fails when something lies over the element. */
  ElementClick: { id: string };
  ElementSendKeys: { id: string; text: string };
  /** What follows is for the page in this frame; with null, for the page in the tab. */
  SwitchToFrame: { id: { [ELEMENT]: string } | null };
  GetWindowHandles: object;
  SwitchToWindow: { handle: string };
  TakeScreenshot: object;
}

/** A browser in which a page is open. */
export interface WebDriver {
  send<Name extends keyof WebDriverCommands>(name: Name, parameters: WebDriverCommands[Name]): Promise<unknown>;
  /** What the browser and its pages have written to the console. */
  log(): string;
  end(): Promise<void>;
}

/** A browser engine that other tests don't run in. */
export interface Engine {
  name: string;
  isInstalled: boolean;
  /** Answers the folder of the built app as this engine can run it; the other folder is free for a copy. */
  prepareApp(app: string, copy: string): Promise<string>;
  start(): Promise<WebDriver>;
}
