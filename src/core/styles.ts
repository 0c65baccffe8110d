/** The order in which sheets overrule one another, weakest first. */
const LAYERS = ['tokens', 'base', 'shell', 'screens', 'scorer', 'device'] as const;
export type StyleLayer = (typeof LAYERS)[number];

const sheets: { id: string; layer: StyleLayer; text: string }[] = [];

/** Registers a room's style sheet; it goes into the page as a style element of its own. */
export const styleSheet = (id: string, layer: StyleLayer, text: string) => {
  sheets.push({ id, layer, text });
};

/** Until then the page is empty in the colour of the system, and the browser goes on showing the one before. */
export function mountStyles(): void {
  const order = document.createElement('style');
  order.id = 'vq-layers';
  order.textContent = `@layer ${LAYERS.join(', ')};`;
  document.head.append(order);
  for (const layer of LAYERS) {
    for (const sheet of sheets.filter(entry => entry.layer === layer)) {
      const style = document.createElement('style');
      style.id = sheet.id;
      style.textContent = `@layer ${layer} {\n${sheet.text}\n}`;
      document.head.append(style);
    }
  }
  document.body.hidden = false;
}
