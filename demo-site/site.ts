/** A site in memory: plain TypeScript, so that a page can hold one too. */
export class DemoSite {}
