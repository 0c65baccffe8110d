/*
 * Passes messages between modules of the page, keeping one set of handlers per topic and running
 * them in order of registration before emit returns. The shared bus is published on Vq as Events;
 * the exported emit limits callers to the listed topics.
 */
import { rememberedMap } from './memory';
import { Vq } from './root';

export type Topic =
  | 'route:changed'
  | 'state:saved'
  | 'match:created'
  | 'match:starting'
  | 'match:started'
  | 'match:completed'
  | 'competition:result'
  | 'league-night:generated'
  | 'modernization:adapter';
export type TopicHandler = (payload?: unknown) => void;

/** A synchronous publish and subscribe channel inside the page. */
export function createEventBus(topics = new Map<string, Set<TopicHandler>>()) {
  const on = (topic: string, handler: TopicHandler) => {
    if (typeof handler !== 'function') throw new Error('Event handler must be a function.');
    const handlers = topics.get(topic) ?? new Set<TopicHandler>();
    // Being a set, it holds a handler registered twice only once, and either off function removes
    // it.
    topics.set(topic, handlers.add(handler));
    return () => handlers.delete(handler);
  };

  return {
    on,
    once(topic: string, handler: TopicHandler) {
      if (typeof handler !== 'function') throw new Error('Event handler must be a function.');
      let called = false;
      const off = on(topic, payload => {
        off();
        // An emit under way may still hold this wrapper in its copy after off has removed it.
        if (called) return;
        called = true;
        handler(payload);
      });
      return off;
    },
    emit(topic: string, payload?: unknown) {
      // A copy: handlers may come and go while they are called.
      for (const handler of [...(topics.get(topic) ?? [])]) handler(payload);
    },
    clear(topic?: string | null) {
      if (topic === undefined || topic === null) topics.clear();
      else topics.delete(topic);
    },
  };
}

/**
 * The remembered map lets the built-in checks empty the subscriptions and put them back.
 */
const bus = Vq.define('Events', { ...createEventBus(rememberedMap()), owner: 'application-events' });

export const emit = (topic: Topic, payload?: unknown) => bus.emit(topic, payload);
