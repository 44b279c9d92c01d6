/** A button on a card. The card itself may be something to click, and its page may have shortcuts. */
export function cardButton(text: string, press: () => unknown): HTMLButtonElement {
  const button = document.createElement("button");
  button.className = "plain";
  button.textContent = text;
  button.addEventListener("keydown", (event) => event.stopPropagation());
  button.addEventListener("click", (event) => {
    event.stopPropagation();
    press();
  });
  return button;
}
