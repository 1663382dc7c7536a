/*
 * Gives components the naming rules for tables and columns, with a function for each that turns a
 * name into suggestions. The hook reads words, terms and the active model's settings from the
 * store and builds both functions from them. The result sits in a module variable that all callers
 * share. When one of the three inputs changes, it is replaced whole, remembered answers included.
 */
import {
  decomposeName,
  type NameSuggestion,
  type NamingRule,
  readNamingRule,
} from '@/model/attributes/decomposeName';
import type { ModelConfig } from '@/model/records/model';
import type { DictionaryTerm, DictionaryWord } from './commonState';
import { useAppSelector } from './store';

type Decompose = (name: string) => NameSuggestion[];
type Decomposition = Record<'decomposeTableName' | 'decomposeColumnName', Decompose> &
  Record<'tableRule' | 'columnRule', NamingRule>;
type Settings = [words: DictionaryWord[], terms: DictionaryTerm[], config: ModelConfig];

/** Remembers what it answered: a diagram asks for the same names again and again. */
function remembering(decompose: Decompose): Decompose {
  // Grows with each new name and is emptied by nothing here; a change of settings brings a new map
  // instead.
  const known = new Map<string, NameSuggestion[]>();
  return (name) => {
    let suggestions = known.get(name);
    if (!suggestions) {
      suggestions = decompose(name);
      known.set(name, suggestions);
    }
    // Repeated calls hand out the same array, so a caller that changed it in place would change
    // later answers too.
    return suggestions;
  };
}

function createDecomposition(...[words, terms, config]: Settings): Decomposition {
  const dictionary = {
    words: words.map(({ wdNm, wdAbbrNm, meanCn = '', wdEngCn = '' }) => ({
      name: wdNm,
      abbreviation: wdAbbrNm,
      description: meanCn,
      englishWord: wdEngCn,
    })),
    terms: terms.map(({ termNm, termAbbrNm, meanCn = '', termEngNm = '' }) => ({
      name: termNm,
      abbreviation: termAbbrNm,
      description: meanCn,
      englishWord: termEngNm,
    })),
  };
  const tableRule = readNamingRule(config, 'table');
  const columnRule = readNamingRule(config, 'column');
  return {
    tableRule,
    columnRule,
    decomposeTableName: remembering((name) => decomposeName(name, tableRule, dictionary)),
    decomposeColumnName: remembering((name) => decomposeName(name, columnRule, dictionary)),
  };
}

/**
 * Kept outside the hook so that components share one set of remembered names. One entry is enough
 * because they all read the same store.
 */
let latest: { settings: Settings; decomposition: Decomposition } | undefined;

/** Physical-name suggestions from the standard dictionary, as the active model's settings want them. */
export function useNameDecomposition(): Decomposition {
  const words = useAppSelector((state) => state.base.common.dictionary.words);
  const terms = useAppSelector((state) => state.base.common.dictionary.terms);
  const config = useAppSelector((state) => state.base.common.modelInfo.modelConfig);
  const settings: Settings = [words, terms, config];
  // Compares by identity, position by position: a list changed in place would go unnoticed, while
  // an equal copy causes a rebuild.
  if (!latest || settings.some((value, i) => value !== latest?.settings[i])) {
    latest = { settings, decomposition: createDecomposition(...settings) };
  }
  return latest.decomposition;
}
