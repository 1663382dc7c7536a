import { decomposeName, type NameSuggestion } from '@/model/attributes/decomposeName';
import type { DictionaryTerm, DictionaryWord } from './commonState';
import { useAppSelector } from './store';

type Decompose = (name: string) => NameSuggestion[];
type Decomposition = Record<'decomposeTableName' | 'decomposeColumnName', Decompose>;
type Settings = [words: DictionaryWord[], terms: DictionaryTerm[], tableName?: string, columnName?: string];

/** Remembers what it answered: a diagram asks for the same names again and again. */
function remembering(decompose: Decompose): Decompose {
  const known = new Map<string, NameSuggestion[]>();
  return (name) => {
    let suggestions = known.get(name);
    if (!suggestions) {
      suggestions = decompose(name);
      known.set(name, suggestions);
    }
    return suggestions;
  };
}

function createDecomposition(...[words, terms, tableName, columnName]: Settings): Decomposition {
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
  return {
    decomposeTableName: remembering((name) => decomposeName(name, tableName, dictionary)),
    decomposeColumnName: remembering((name) => decomposeName(name, columnName, dictionary)),
  };
}

let latest: { settings: Settings; decomposition: Decomposition } | undefined;

/** Physical-name suggestions from the standard dictionary, as the active model's settings want them. */
export function useNameDecomposition(): Decomposition {
  const words = useAppSelector((state) => state.base.common.dictionary.words);
  const terms = useAppSelector((state) => state.base.common.dictionary.terms);
  const tableName = useAppSelector((state) => state.base.common.modelInfo.modelConfig.tableName);
  const columnName = useAppSelector((state) => state.base.common.modelInfo.modelConfig.columnName);
  const settings: Settings = [words, terms, tableName, columnName];
  if (!latest || settings.some((value, i) => value !== latest?.settings[i])) {
    latest = { settings, decomposition: createDecomposition(...settings) };
  }
  return latest.decomposition;
}
