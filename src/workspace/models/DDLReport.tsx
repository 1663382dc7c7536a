/*
 * Renders the outcome of a DDL analysis from top to bottom: a box of counted facts, gaps in data
 * types and primary keys, errors, warnings, the table list, the caller's choices and the skipped
 * statements. It keeps no state; everything comes from the analysis object and the parse result
 * inside it. Sections with nothing to tell are left out, while the box of facts and the choices
 * are rendered even for a script without tables.
 */
import type { ReactNode } from 'react';
import type { DDLAnalysis } from '@/exchange/ddl/analyzeDDL';
import { DATABASES } from '@/exchange/ddl/databases';
import { Alert, Fold, ScrollingRows } from '@/ui/kit';
import { Findings, Lines } from './Findings';

/** Tells what a script holds and what could not be used of it. `children` are the choices that it leaves. */
export function DDLReport({ analysis, children }: { analysis: DDLAnalysis; children: ReactNode }) {
  const { parsed, errors, warnings, schemas, columnCount, missingDataTypeCount, missingPKCount } = analysis;
  const { tables, foreignKeys, detectedDialect, skippedStatements } = parsed;
  // Errors of the analysis come first, then those of the parser, so that both appear under one
  // heading with one count.
  const problems = [...errors, ...parsed.errors];
  // The name of a fact is also its React key below, so no two facts may share one. 'generic' is
  // answered before DATABASES is looked up.
  const facts: [name: string, value: ReactNode][] = [
    ['테이블', `${tables.length}개`],
    ['컬럼', `${columnCount}개`],
    ['관계(FK)', `${foreignKeys.length}개`],
    ['감지 DBMS', detectedDialect === 'generic' ? '일반' : DATABASES[detectedDialect].label],
  ];
  if (schemas.length > 0) facts.push(['스키마', schemas.join(', ')]);
  return (
    <>
      <Alert type={errors.length > 0 ? 'warning' : 'success'} showIcon className="text-sm">
        {facts.map(([name, value]) => (
          <p key={name}>
            {name}: <strong>{value}</strong>
          </p>
        ))}
      </Alert>
      {missingDataTypeCount + missingPKCount > 0 && (
        <Part title="검증 결과">
          {missingDataTypeCount > 0 && <p>데이터타입 누락 컬럼: {missingDataTypeCount}개</p>}
          {missingPKCount > 0 && <p>PK 미정의 테이블: {missingPKCount}개</p>}
        </Part>
      )}
      <Findings title="오류" texts={problems} />
      <Findings title="경고" texts={warnings} />
      {tables.length > 0 && (
        <Part title="테이블 목록">
          <ScrollingRows count={tables.length}>
            {(position) => {
              // A row gets only its position, so it looks up its own table. Schema "hr" and name
              // "emp" show as "hr.emp"; without a schema it is just "emp".
              const { schema, name, columns } = tables[position];
              return (
                <>
                  <span className="truncate">{schema ? `${schema}.${name}` : name}</span>
                  <span className="shrink-0 text-quiet">{columns.length}컬럼</span>
                </>
              );
            }}
          </ScrollingRows>
        </Part>
      )}
      {children}
      {skippedStatements.length > 0 && (
        <Fold title={`⚠ ${skippedStatements.length}개 문장 건너뜀`}>
          <Lines texts={skippedStatements} />
        </Fold>
      )}
    </>
  );
}

/** The choices and lists of the report, each under its heading. */
export const Part = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="text-sm">
    <h6 className="mb-1.5">{title}</h6>
    {children}
  </section>
);
