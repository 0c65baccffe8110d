/** A control whose work takes a request: it runs once at a time, and a failure is told. */
import { onClick } from '../core/controls';
import { toast } from '../page/toast';
import { explain } from './client';

type Explain = (error: unknown) => string;

/** For work that nobody waits for. */
export async function telling<T>(work: () => T | Promise<T>, say: Explain = explain): Promise<T | false> {
  try {
    return await work();
  } catch (error) {
    toast(say(error), 'bust');
    return false;
  }
}

export function onAction(control: string, work: (value: string, button: HTMLElement) => unknown, say?: Explain): void {
  onClick(control, async (value, button) => {
    button.toggleAttribute('disabled', true);
    await telling(() => work(value, button), say);
    button.toggleAttribute('disabled', false);
  });
}

/** Tells why something is not done. */
export function refuse(message: string): false {
  toast(message, 'bust');
  return false;
}
