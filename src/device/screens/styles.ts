/** Styles for everything that the device shows by itself. Uses the colours of the app if they are loaded. */
export const BASE_STYLES = `
  :host {
    --surface: var(--ion-background-color, #fff);
    --text: var(--ion-text-color, #1d2125);
    --accent: var(--ion-color-primary, #2b388f);
    --on-accent: var(--ion-color-primary-contrast, #fff);
    --line: color-mix(in srgb, var(--text) 15%, transparent);
    font: 16px/1.4 var(--ion-font-family, system-ui, sans-serif);
  }
  button {
    box-sizing: border-box; display: inline-flex; align-items: center; justify-content: center; min-width: 48px; min-height: 48px;
    border: 0; border-radius: 24px; padding: 0 12px; background: none; color: inherit; font: inherit; cursor: pointer;
  }
  button:hover { background: var(--line); }
  button:focus-visible { outline: 2px solid var(--accent); outline-offset: -2px; }
  button.filled { padding: 0 24px; background: var(--accent); color: var(--on-accent); font-weight: 600; }
  svg { width: 24px; height: 24px; fill: none; stroke: currentColor; stroke-width: 2; stroke-linecap: round; stroke-linejoin: round; }
`;

/** Styles for screens that cover the whole page. */
export const SCREEN_STYLES = `
  dialog {
    box-sizing: border-box; inset: 0; width: 100%; height: 100%; max-width: none; max-height: none;
    margin: 0; border: 0; padding: var(--ion-safe-area-top, 0px) var(--ion-safe-area-right, 0px) 0 var(--ion-safe-area-left, 0px);
    background: var(--ion-toolbar-background, var(--surface)); color: var(--ion-toolbar-color, var(--text));
  }
  dialog[open] { display: flex; flex-direction: column; }
  dialog.media {
    --surface: #000; --text: #fff; --accent: #fff; --on-accent: #000; --line: rgb(255 255 255 / 25%);
    background: #000; color: #fff; color-scheme: dark;
  }
  header { display: flex; align-items: center; min-height: 56px; padding-inline: 4px; border-block-end: 1px solid var(--line); }
  .media header { border: 0; }
  h1 { flex: 1; min-width: 0; margin: 0 8px; overflow: hidden; font-size: 17px; font-weight: 600; text-overflow: ellipsis; white-space: nowrap; }
  main { position: relative; flex: 1; display: flex; flex-direction: column; min-height: 0; background: var(--surface); color: var(--text); }
  @media (prefers-reduced-motion: no-preference) {
    dialog[open] { animation: rise .25s ease-out; }
    @keyframes rise { from { transform: translateY(24px); opacity: 0; } }
  }
`;
