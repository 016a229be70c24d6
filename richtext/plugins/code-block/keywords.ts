// The reserved words of each language. Only a run of letters, digits and "_" can be one.

const words = (text: string) => text.trim().split(/\s+/);

/**
 * Kept apart because two entries of the table below use it: `javascript` as it is, and
 * `typescript` with further words added. It must be declared before the table, which reads it
 * while being built. A word added here therefore counts for both languages. Line breaks and
 * indentation in these lists have no meaning: `words` trims the text, which keeps the leading line
 * break from yielding an empty word, and splits at each run of white space, so "with\n  yield"
 * gives "with" and "yield".
 */
const javascript = words(`
  async await break case catch class const continue debugger default delete do else export extends finally
  for function if import in instanceof let new return super switch this throw try typeof var void while
  with yield`);

/**
 * Keys are this table's own names and needn't match those in the dialog, which offers `bash` where
 * this has `shell`, and `jsx` without an entry here. Reading a key that is absent gives undefined
 * at run time, although the type promises an array. Words are stored in the case written: `sql`
 * has only capitals, `r` has `TRUE` beside `if`, and `rust` lists `self` and `Self` as two words.
 * `css` has "important" without its "!", which can't be part of a word. `concat` returns a new
 * array, so the additions for `typescript` don't reach `javascript`.
 */
export const keywords: Record<string, string[]> = {
  clojure: words(`
    def defn defmacro defprotocol defrecord deftype fn if do let loop recur when cond for doseq case try
    catch finally throw quote var new ns`),
  cpp: words(`
    alignas alignof and and_eq asm atomic_cancel atomic_commit atomic_noexcept bitand bitor break case catch
    class compl concept const constexpr const_cast continue co_await co_return co_yield decltype default
    delete do dynamic_cast else enum explicit export extern false for friend goto if import inline module
    mutable namespace new noexcept not not_eq nullptr operator or or_eq private protected public reflexpr
    register reinterpret_cast requires return sizeof static static_assert static_cast struct switch
    synchronized template this thread_local throw true try typedef typeid typename union using virtual
    volatile while xor xor_eq`),
  csharp: words(`
    abstract as base break case catch checked class const continue default delegate do else enum event
    explicit extern finally fixed for foreach goto if implicit in interface internal is lock namespace new
    null operator out override params private protected public readonly ref return sealed sizeof stackalloc
    static struct switch this throw try typeof unchecked unsafe using virtual volatile while add alias
    ascending async await by descending equals from get global group into join let nameof orderby partial
    remove select set value var when where yield`),
  css: words("important"),
  dart: words(`
    abstract as assert async await break case catch class const continue covariant default deferred do
    dynamic else enum export extends extension external factory false final finally for Function get hide if
    implements import in interface is late library mixin new null on operator part required rethrow return
    set show static super switch sync this throw true try typedef var void while with yield`),
  elixir: words(`
    after and catch cond def defmodule defp do else end false fn if in nil not or raise receive rescue true
    try unless when with`),
  erlang: words(`
    after and andalso band begin bnot bor bsl bsr bxor case catch cond div end fun if let not of or orelse
    receive rem try when xor`),
  go: words(`
    break case chan const continue default defer else fallthrough for func go goto if import interface map
    package range return select struct switch type var`),
  haskell: words(`
    as case class data default deriving do else family forall foreign hiding if import in infix infixl
    infixr instance let module newtype of qualified then type where`),
  java: words(`
    abstract assert break case catch class const continue default do else enum extends final finally for if
    implements import instanceof interface native new package private protected public return static
    strictfp super switch synchronized this throw throws transient try var void volatile while true false
    null`),
  javascript,
  julia: words(`
    abstract baremodule begin break catch const continue do else elseif end export false finally for
    function global if import let local macro module mutable primitive quote return struct true try type
    using while`),
  kotlin: words(`
    abstract actual annotation as break by catch class companion const constructor continue crossinline data
    delegate do dynamic else enum expect external false field final finally for fun get if import in infix
    init inline inner interface internal is lateinit noinline null object open operator out override package
    private protected public reified return sealed set super suspend tailrec this throw true try typealias
    val var vararg when where while`),
  matlab: words(`
    break case catch classdef continue else elseif end for function global if otherwise parfor persistent
    return spmd switch try while`),
  php: words(`
    abstract and array as break callable case catch class clone const continue declare default die do echo
    else elseif empty enddeclare endfor endforeach endif endswitch endwhile eval exit extends final finally
    fn for foreach function global goto if implements include include_once instanceof insteadof interface
    isset list match namespace new or print private protected public readonly require require_once return
    static switch throw trait try unset use var while xor yield`),
  python: words(`
    and as assert async await break class continue def del elif else except finally for from global if
    import in is lambda nonlocal not or pass raise return try while with yield`),
  r: words(`
    if else repeat while function for in next break TRUE FALSE NULL Inf NaN NA NA_integer_ NA_real_
    NA_complex_ NA_character_ return`),
  ruby: words(`
    alias and begin break case class def do else elsif end ensure false for if in module next nil not or
    redo rescue retry return self super then true undef unless until when while yield`),
  rust: words(`
    as async await break const continue crate dyn else enum extern false fn for if impl in let loop match
    mod move mut pub ref return self Self static struct super trait true type unsafe use where while yield`),
  scala: words(`
    abstract case catch class def do else extends false final finally for forSome if implicit import lazy
    match new null object override package private protected return sealed super this throw trait try true
    type val var while with yield`),
  shell: words(`
    if then else elif fi case esac for while until do done in function time select break continue return
    exit export local readonly set unset shift source test`),
  sql: words(`
    SELECT FROM WHERE AND OR NOT HAVING INSERT UPDATE DELETE CREATE ALTER DROP TABLE INDEX VIEW TRIGGER
    PROCEDURE FUNCTION CONSTRAINT NULL UNIQUE DEFAULT CHECK`),
  swift: words(`
    as break case catch class continue default defer do else enum extension fallthrough false fileprivate
    final for func guard if import in init inout internal is let nil open operator private protocol public
    repeat rethrows return self static struct super switch throw throws true try typealias var where while`),
  typescript: javascript.concat(
    words(`
    interface type namespace declare abstract as enum implements is keyof module private protected public
    readonly static`),
  ),
  yaml: words("true false null yes no on off"),
};
