/** A message to the user that is shown before the app itself can show anything. */
export interface Notice {
  title: string;
  text: string;
  button: string;
}

const STYLE = `
  .notice { position: fixed; inset: 0; z-index: 100001; display: grid; place-content: center; justify-items: center; gap: 16px;
    padding: 32px; background: #fff; color: #1d2125; font: 16px/1.5 system-ui, sans-serif; text-align: center; }
  .notice h1 { margin: 0; font-size: 24px; line-height: 1.25; font-weight: 600; text-wrap: balance; }
  .notice p { margin: 0 0 16px; max-width: 36ch; color: #55606b; text-wrap: pretty; }
  .notice button { min-height: 48px; padding: 0 32px; border: 0; border-radius: 24px; background: #2b388f; color: #fff; font: inherit;
    font-weight: 600; cursor: pointer; }
  .notice button:focus-visible { outline: 3px solid #8f9bea; outline-offset: 3px; }
  @media (prefers-color-scheme: dark) {
    .notice { background: #16181d; color: #f1f3f5; }
    .notice p { color: #b4bcc6; }
    .notice button { background: #a9b3f5; color: #141a4d; }
  }`;

/**
 * Covers the page with a message until the user presses its button.
 *
 * @param settled Closes the message when it resolves, for messages that may no longer be true.
 */
export function showNotice({ title, text, button }: Notice, settled?: Promise<unknown>): Promise<void> {
  const cover = document.createElement('main');
  const style = document.createElement('style');
  const add = (tag: string, content: string): HTMLElement => {
    const element = cover.appendChild(document.createElement(tag));
    element.textContent = content;
    return element;
  };
  cover.className = 'notice';
  style.textContent = STYLE;
  add('h1', title);
  add('p', text);
  const action = add('button', button);
  cover.append(style);
  document.body.append(cover);
  action.focus();

  return new Promise((done) => {
    const close = (): void => {
      cover.remove();
      done();
    };
    action.addEventListener('click', close, { once: true });
    void settled?.then(close);
  });
}
