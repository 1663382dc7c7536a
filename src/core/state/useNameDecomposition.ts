import { useMemo } from 'react';
import { decomposeName, type NameSuggestion } from '@/model/attributes/decomposeName';
import { useAppSelector } from './store';

type Decompose = (name: string) => NameSuggestion[];

/** Physical-name suggestions from the standard dictionary, as the active model's settings want them. */
export function useNameDecomposition(): Record<'decomposeTableName' | 'decomposeColumnName', Decompose> {
  const words = useAppSelector((state) => state.base.common.dictionary.words);
  const terms = useAppSelector((state) => state.base.common.dictionary.terms);
  const tableName = useAppSelector((state) => state.base.common.modelInfo.modelConfig.tableName);
  const columnName = useAppSelector((state) => state.base.common.modelInfo.modelConfig.columnName);
  return useMemo(() => {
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
      decomposeTableName: (name) => decomposeName(name, tableName, dictionary),
      decomposeColumnName: (name) => decomposeName(name, columnName, dictionary),
    };
  }, [words, terms, tableName, columnName]);
}
