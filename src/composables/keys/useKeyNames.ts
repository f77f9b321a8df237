import { deviceKeys } from './deviceKeys';
import { useKeyLabel, type Labelled } from './useKeyLabel';

/** Names of keys and of key usages, in the language of the model's legends. */
export function useKeyNames() {
  const { resolveKeyLabel } = useKeyLabel(() => []);
  const characters = () => [...deviceKeys.basicList.value, ...deviceKeys.extendList.value];
  return {
    /** What is printed on a key, whatever it does now. */
    nameOfKey: (key: Labelled) => resolveKeyLabel({ ...key, userKey: undefined }),
    /** Nothing for 0, which means none. */
    nameOfUsage: (usage = 0) =>
      resolveKeyLabel({ name: '', userKey: characters().find(({ value }) => value === usage) }),
  };
}
